/** Lists the options of a question in order, and chooses them. */

import { isOptionChosen } from '../../../../../form/answers';
import type { AnswerDraft } from '../../../../../form/filling/answerDraft';
import { compareByOrderThenId } from '../../../../../form/filling/pages';
import { activeQuestionOptions, allIdsOf } from '../../../../../form/formItems';
import type { FormOption, FormQuestion } from '../../../../../form/records/formRecords';

/**
 * Shared by the tiles and the drop-down list, which therefore offer the same options in the same
 * order.
 */
export const listActiveOptions = (question: FormQuestion) =>
  activeQuestionOptions(question).sort(compareByOrderThenId);

/**
 * Returns a new list and leaves the draft's own untouched. A newly ticked option goes to the end.
 */
export function toggleOption(option: FormOption, { optionIds }: Pick<AnswerDraft, 'optionIds'>): string[] {
  if (!isOptionChosen(option, optionIds)) return [...optionIds, option.id];
  // An answer may name the option by its own id or its original's, so unticking removes either.
  const own = allIdsOf(option);
  return optionIds.filter((id) => !own.includes(id));
}
