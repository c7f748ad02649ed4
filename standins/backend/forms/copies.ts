/** Copies of a form's parts. Everything gets an id of its own, and whatever names a part names its copy. */
import { randomUUID } from 'node:crypto';
import type { FormQuestion, FormSection } from '../../../src/form/records/formRecords';
import type { Portal } from '../data/backendData';
import type { StoredFile } from '../data/files';

/** The copy's id for each one of the original, the same one every time. */
export type IdOfCopy = (id: string) => string;

export function newIdOfCopy(): IdOfCopy {
  const ids = new Map<string, string>();
  return (id) => {
    const copyId = ids.get(id) ?? randomUUID();
    ids.set(id, copyId);
    return copyId;
  };
}

export function copySections(
  sections: FormSection[],
  idOfCopy: IdOfCopy,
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

/** Under a path that was never used before: clients and frozen forms keep what they know by the old one. */
export function illustrateQuestion(portal: Portal, question: FormQuestion, image: StoredFile): void {
  const path = `perguntas/${question.id}/${randomUUID()}`;
  portal.imagens_perguntas.set(path, image);
  question.imagem_ilustrativa_caminho = path;
}
