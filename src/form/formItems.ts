/** Sections, questions, options and rules of a form: which of them are in use, and under which ids they are named. */
import { foldTextPtBr } from '../text/foldText';
import type { FormOption, FormQuestion, FormSection } from './records/formRecords';

type Identified = Pick<FormOption, 'id' | 'id_original' | 'snapshot_id'>;

/** The id that an item had in the form it was frozen from. Rules, answers and scores meet under this one. */
export function canonicalId(item: Identified): string {
  return item.id_original ?? item.id;
}

/** Every id by which rules and answers may name the item. */
export function allIdsOf({ id, id_original, snapshot_id }: Identified): string[] {
  return [id, id_original, snapshot_id].filter((given) => given !== undefined);
}

function hasId(item: Identified, id: unknown): boolean {
  return id != null && (item.id === id || item.id_original === id || item.snapshot_id === id);
}

export function isActiveItem(item: { ativa?: unknown; deleted_at?: unknown }): boolean {
  return item.ativa !== false && !item.deleted_at;
}

export function activeQuestionOptions({ options }: Pick<FormQuestion, 'options'>): FormOption[] {
  return options.filter(isActiveItem);
}

export function findActiveOption(question: FormQuestion, id: unknown): FormOption | undefined {
  return question.options.find((option) => isActiveItem(option) && hasId(option, id));
}

/** Yes and no score and fire rules through the options that bear these names. */
export function findYesNoOption(question: FormQuestion, answer: boolean): FormOption | undefined {
  const name = answer ? 'sim' : 'nao';
  return activeQuestionOptions(question).find((option) => foldTextPtBr(option.descricao) === name);
}

export function activeSectionsAndQuestions(sections: readonly FormSection[]): FormSection[] {
  return sections
    .filter(isActiveItem)
    .map((section) => ({ ...section, questions: section.questions.filter(isActiveItem) }));
}
