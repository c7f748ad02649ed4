/** Lists the options of a question in order, and finds out which of them an answer has chosen. */
import type { AnswerDraft } from '../../../../../form/filling/answerDraft';
import { compareByOrderThenId } from '../../../../../form/filling/pages';
import { activeQuestionOptions, allIdsOf } from '../../../../../form/formItems';
import type { FormOption, FormQuestion } from '../../../../../form/records/formRecords';

export const listActiveOptions = (question: FormQuestion) =>
  activeQuestionOptions(question).sort(compareByOrderThenId);

/** Compares all ids of the option, as answers stored on the phone may use its id in the original form. */
export const isOptionChosen = (option: FormOption, ids: readonly string[]) =>
  allIdsOf(option).some((id) => ids.includes(id));

export function toggleOption(option: FormOption, { optionIds }: Pick<AnswerDraft, 'optionIds'>): string[] {
  if (!isOptionChosen(option, optionIds)) return [...optionIds, option.id];
  const own = allIdsOf(option);
  return optionIds.filter((id) => !own.includes(id));
}
