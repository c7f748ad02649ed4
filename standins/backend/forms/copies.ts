/** Copies parts of a form. Each copy has a new id, and references between the parts lead to the copies. */
import { randomUUID } from 'node:crypto';
import type { FormQuestion, FormSection } from '../../../src/form/records/formRecords';
import type { Portal } from '../data/backendData';
import type { StoredFile } from '../data/files';

/** Returns the id of an item's copy, always the same one for the same item. */
export type IdMapper = (id: string) => string;

export function createIdMapper(): IdMapper {
  const ids = new Map<string, string>();
  return (id) => {
    const copyId = ids.get(id) ?? randomUUID();
    ids.set(id, copyId);
    return copyId;
  };
}

export function copySections(
  sections: FormSection[],
  idOfCopy: IdMapper,
  updated_at: string,
  illustrate: (copy: FormQuestion, path: string) => void,
): FormSection[] {
  const copied = <Item extends { id: string }>(item: Item) => ({
    ...item,
    id: idOfCopy(item.id),
    updated_at,
  });
  const named = (id: string | null) => id && idOfCopy(id);
  const copyQuestion = (question: FormQuestion) => {
    const copy: FormQuestion = {
      ...copied(question),
      imagem_ilustrativa_caminho: null,
      options: question.options.map(copied),
      rules: question.rules.map((rule) => ({
        ...copied(rule),
        opcao_origem_id: named(rule.opcao_origem_id),
        pergunta_destino_id: named(rule.pergunta_destino_id),
        secao_destino_id: named(rule.secao_destino_id),
      })),
    };
    if (question.imagem_ilustrativa_caminho) illustrate(copy, question.imagem_ilustrativa_caminho);
    return copy;
  };
  return sections.map((section) => ({
    ...copied(section),
    questions: section.questions.map(copyQuestion),
  }));
}

/** The image gets a new path, as clients and frozen forms still use the old image by the old path. */
export function setQuestionImage(portal: Portal, question: FormQuestion, image: StoredFile): void {
  const path = `perguntas/${question.id}/${randomUUID()}`;
  portal.imagens_perguntas.set(path, image);
  question.imagem_ilustrativa_caminho = path;
}
