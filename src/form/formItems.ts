/**
 * How to read the sections, questions, options and rules of a form. A form being built and a form frozen into an
 * execution name their items and lists differently; whoever reads one goes through here and need not care.
 */
import { isRecord } from '../text/data/records';
import { foldTextPtBr } from '../text/foldText';
import type {
  FormOption,
  FormQuestion,
  FormRule,
  FormSection,
  FrozenIdentity,
  QuestionTypeCode,
} from './records/formRecords';

type Identified = Pick<FrozenIdentity, 'id_original' | 'snapshot_id'> & { id: string };

/** The id that an item had in the form it was frozen from. Rules, answers and scores meet under this one. */
export function canonicalId(item: Identified): string {
  return item.id_original ?? item.id;
}

/** Every id by which rules and answers may name the item. */
export function allIdsOf({ id, id_original, snapshot_id }: Identified): string[] {
  return [id, id_original, snapshot_id].filter((given) => given != null);
}

function hasId(item: Identified, id: unknown): boolean {
  return id != null && (item.id === id || item.id_original === id || item.snapshot_id === id);
}

export function isActiveItem(item: { ativa?: unknown; deleted_at?: unknown }): boolean {
  return item.ativa !== false && !item.deleted_at;
}

export function questionTypeOf(question: FormQuestion): QuestionTypeCode {
  return question.tipo_codigo ?? question.tipo_pergunta_codigo;
}

/** Passes over parts that are not what they should be: one bad form must not stop the work on all others. */
function soundItems<Item>(list: readonly Item[] | null | undefined): Item[] {
  return Array.isArray(list) ? list.filter((item): item is Item => isRecord(item)) : [];
}

export function questionsOf(section: FormSection): FormQuestion[] {
  return soundItems(section.questions ?? section.perguntas);
}

export function rulesOf(question: FormQuestion): FormRule[] {
  return soundItems(question.rules ?? question.regras);
}

export function optionsOf(question: FormQuestion): FormOption[] {
  return soundItems(question.options ?? question.opcoes);
}

/** Whether every part is what it should be, so that nothing is passed over. */
export function isSoundForm(sections: unknown): boolean {
  const isListOf = (list: unknown, isSound: (item: Record<string, unknown>) => boolean) =>
    list == null || (Array.isArray(list) && list.every((item: unknown) => isRecord(item) && isSound(item)));
  const isSoundQuestion = ({ options, opcoes, rules, regras }: Record<string, unknown>) =>
    [options, opcoes, rules, regras].every((list) => isListOf(list, () => true));
  return isListOf(sections, ({ questions, perguntas }) =>
    [questions, perguntas].every((list) => isListOf(list, isSoundQuestion)),
  );
}

export function activeQuestionOptions(question: FormQuestion): FormOption[] {
  return optionsOf(question).filter(isActiveItem);
}

export function findActiveOption(question: FormQuestion, id: unknown): FormOption | undefined {
  return optionsOf(question).find((option) => isActiveItem(option) && hasId(option, id));
}

/** Yes and no score and fire rules through the options that bear these names. */
export function findYesNoOption(question: FormQuestion, answer: boolean): FormOption | undefined {
  const name = answer ? 'sim' : 'nao';
  return activeQuestionOptions(question).find((option) => foldTextPtBr(option.descricao) === name);
}

export function activeSectionsAndQuestions(sections: readonly FormSection[]): FormSection[] {
  return soundItems(sections)
    .filter(isActiveItem)
    .map((section) => ({ ...section, questions: questionsOf(section).filter(isActiveItem) }));
}
