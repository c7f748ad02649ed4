/** Finds the active sections, questions and options of a form, by any of their ids. */
import { foldTextPtBr } from '../text/foldText';
import type { FormOption, FormQuestion, FormSection } from './records/formRecords';

type Identified = Pick<FormOption, 'id' | 'id_original' | 'snapshot_id'>;

/**
 * Returns the item's id in the editable form. Rules, answers and scores are matched by this id, as each execution's
 * form snapshot has new ones.
 */
export function canonicalId(item: Identified): string {
  return item.id_original ?? item.id;
}

/** Returns every id that rules and answers may use for the item. */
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

export const isYesOrNo = (name: string) => ['sim', 'nao'].includes(foldTextPtBr(name));

/** Finds the option named "Sim" or "Não", which holds the points and rules of that answer. */
export function findYesNoOption(question: FormQuestion, answer: boolean): FormOption | undefined {
  const name = answer ? 'sim' : 'nao';
  return activeQuestionOptions(question).find((option) => foldTextPtBr(option.descricao) === name);
}

export function activeSectionsAndQuestions(sections: readonly FormSection[]): FormSection[] {
  return sections
    .filter(isActiveItem)
    .map((section) => ({ ...section, questions: section.questions.filter(isActiveItem) }));
}
