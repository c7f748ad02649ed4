/*
 * Finds the refusal that belongs to a question and builds its text, as long as the answer present
 * at the refusal still stands.
 */
import { formatAnswer } from '../../../../form/answerTexts';
import { allIdsOf } from '../../../../form/formItems';
import type { FormQuestion } from '../../../../form/records/formRecords';
import type { RefusedAnswerDetails } from '../../../../offline/creation/creationRecords';
import type { RunnerAnswer } from '../../opened/openedExecution';

/** Explains why the server has refused an earlier answer, until the question is answered again. */
export function explainEarlierAnswerRefusal(
  question: FormQuestion,
  refused: readonly RefusedAnswerDetails[] | undefined,
  present: RunnerAnswer | undefined,
): string | undefined {
  // Matches any of the question's ids, and takes the first refusal found.
  const its = refused?.find(({ questionId }) => allIdsOf(question).includes(questionId));
  // No present answer counts as null, so a noted null matches it. An undefined standingSince
  // equals neither null nor a time and hides the text.
  if (!its || its.standingSince !== (present?.updated_at ?? null)) return undefined;
  const text = its.answer && formatAnswer(question, its.answer);
  return text ? `O servidor não aceitou a resposta “${text}”: ${its.sentence}` : its.sentence;
}
