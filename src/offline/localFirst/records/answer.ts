/** Record of the worker's current answer to one question. */
import { isMediaQuestion } from '../../../form/questionTypes';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { type FormQuestion, snapshotForm } from '../../../form/records/formRecords';
import type { AnswerCell, AnswerIntent, QuestionIntent } from '../../../form/records/uploadRecords';
import { canonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isRecord } from '../../../text/data/records';
import { parse } from '../../../text/data/schema';
import { isQuestionAnswered, normalizeAnswerPayload } from '../storedAnswers';
import { type ExecutionEnvelope, isRecordOfExecution } from './envelope';
import type { HeadRecord } from './head';

export interface AnswerRecord extends ExecutionEnvelope<'tovalin.localfirst.answer'> {
  question: FormQuestion;
  payload: AnswerPayload | null;
  /**
   * Whether the question is answered. For photos, signatures and files, that depends on the attached media, not on the
   * payload.
   */
  answered: boolean;
  /** The worker's last change to the answer. */
  dbFirstIntent?: AnswerIntent;
  /** Only in executions that already had answers on the server when they were prepared. */
  reconciliation?: { base_cell: AnswerCell; intent: AnswerIntent };
}

export function validateAnswerRecord(stored: unknown, head: HeadRecord, questionId: string): AnswerRecord {
  // former versions stored `answered` as null when an answer was cleared
  const record = isRecord(stored) ? { ...stored, answered: stored.answered ?? false } : stored;
  const isValid =
    isRecordOfExecution<AnswerRecord>(record, 'tovalin.localfirst.answer', head) &&
    isRecord(record.question) &&
    record.question.id === questionId &&
    typeof record.question.obrigatoria === 'boolean' &&
    typeof record.answered === 'boolean' &&
    (record.payload === null || isRecord(record.payload));
  const question = isValid && parse(snapshotForm.question, record.question);
  const answer = question && { ...record, question };
  return answer && hasValidAnswerPayload(answer) ? answer : throwCoded('LOCALFIRST_ANSWER_INVALID');
}

function hasValidAnswerPayload({ question, payload, answered }: AnswerRecord): boolean {
  if (payload && canonicalJson(normalizeAnswerPayload(question, payload)) !== canonicalJson(payload))
    return false;
  if (isMediaQuestion(question)) return true;
  return answered === (payload !== null && isQuestionAnswered(question, payload));
}

/**
 * Lists what the worker changed on this phone. Other questions are left out, as they may have been answered in a
 * browser.
 */
export const listAnswerChanges = (answers: readonly AnswerRecord[]): QuestionIntent[] =>
  answers.flatMap(({ question, dbFirstIntent, reconciliation }) => {
    const intent = dbFirstIntent ?? reconciliation?.intent;
    return intent ? [{ question_id: question.id, intent }] : [];
  });
