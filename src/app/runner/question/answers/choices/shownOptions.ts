/** The options of a question as they are offered, and which of them an answer means. */
import type { AnswerDraft } from '../../../../../form/filling/answerDraft';
import { compareByOrderThenId } from '../../../../../form/filling/pages';
import { activeQuestionOptions, allIdsOf } from '../../../../../form/formItems';
import type { FormOption, FormQuestion } from '../../../../../form/records/formRecords';

export const shownOptions = (question: FormQuestion) =>
  activeQuestionOptions(question).sort(compareByOrderThenId);

/** An answer that was kept on the phone may name an option by the id that it has in the living form. */
export const isChosen = (option: FormOption, ids: readonly string[]) =>
  allIdsOf(option).some((id) => ids.includes(id));

export function toggleOption(option: FormOption, { optionIds }: Pick<AnswerDraft, 'optionIds'>): string[] {
  if (!isChosen(option, optionIds)) return [...optionIds, option.id];
  const own = allIdsOf(option);
  return optionIds.filter((id) => !own.includes(id));
}
