/** A receipt's projections list the answers and media that the server holds for each question after an upload. */
import { acceptsPhotosOrFiles, isMediaQuestion } from '../../../form/questionTypes';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { DbFirstReceipt } from '../../../form/records/uploadRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord } from '../../../text/data/records';
import { isQuestionAnswered } from '../storedAnswers';
import { cellToAnswerPayload, validateReconciliationCell } from '../values/cells';
import type { UncheckedReceipt } from './uncheckedReceipt';

/** Whether each question has exactly one entry, with `question_id`, `response_id` and one more member. */
function hasEntryPerQuestion(
  entries: unknown,
  questions: FormQuestion[],
  isValid: (entry: Record<string, unknown>, question: FormQuestion) => boolean,
): boolean {
  // The equal length matters together with the deletion below. For questions a, b and c, the
  // entries a, a, b have the right length, but the second a is no longer awaited and fails.
  // Missing questions and duplicates are both caught this way, and the order of entries is free.
  if (!Array.isArray(entries) || entries.length !== questions.length) return false;
  const awaited = new Map<unknown, FormQuestion>(questions.map((question) => [question.id, question]));
  return entries.every((entry) => {
    const question = isRecord(entry) && awaited.get(entry.question_id);
    if (!question) return false;
    awaited.delete(question.id);
    return (
      Object.keys(entry).length === 3 &&
      (entry.response_id === null || isUuid(entry.response_id)) &&
      isValid(entry, question)
    );
  });
}

export function isReceiptAnswerListValid({ receipt, questions }: UncheckedReceipt): boolean {
  // A cell passes only if validation gives back the same content. One that would first have to be
  // corrected or normalised is refused.
  const isSoundCell = ({ cell }: Record<string, unknown>, question: FormQuestion) =>
    sameJsonContent(validateReconciliationCell(question, cell), cell);
  // Null passes here; for discarded uploads `isReceiptOutcomeConsistent` even requires it.
  return receipt.projection === null || hasEntryPerQuestion(receipt.projection, questions, isSoundCell);
}

export function isReceiptMediaListValid({ receipt, request, questions }: UncheckedReceipt): boolean {
  // Requests of version 1 have no media list in their receipt, so there is nothing to compare.
  if (request.version === 1 || receipt.media_projection === null) return true;
  return hasEntryPerQuestion(
    receipt.media_projection,
    questions.filter(acceptsPhotosOrFiles),
    ({ media_ids }) => Array.isArray(media_ids) && media_ids.every(isUuid),
  );
}

/** Number of questions that the server holds an answer to. Photos that only accompany an answer don't count. */
export function countAcceptedAnswers(
  { projection, media_projection }: DbFirstReceipt,
  questions: FormQuestion[],
): number {
  const asked = new Map(questions.map((question) => [question.id, question]));
  // Media questions are left out here and counted by `withMedia`, so no question counts in both
  // lists. An entry for a question that isn't in `questions` counts in neither.
  const answered = (projection ?? []).filter(({ question_id, cell }) => {
    const question = asked.get(question_id);
    const payload = question && !isMediaQuestion(question) && cellToAnswerPayload(question, cell);
    return question && payload && isQuestionAnswered(question, payload);
  });
  // A photo question with three photos adds one, not three.
  const withMedia = (media_projection ?? []).filter(({ question_id, media_ids }) => {
    const question = asked.get(question_id);
    return question && isMediaQuestion(question) && media_ids.length > 0;
  });
  return answered.length + withMedia.length;
}
