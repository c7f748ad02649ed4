/** The answer to one question, as the worker last left it. */
import { isMediaQuestion } from '../../../form/questionTypes';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import { type FormQuestion, snapshotForm } from '../../../form/records/formRecords';
import type { AnswerCell, AnswerIntent, QuestionIntent } from '../../../form/records/uploadRecords';
import { canonicalJson } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isRecord } from '../../../text/data/records';
import { parse } from '../../../text/data/schema';
import { isQuestionAnswered, normalizeAnswerPayload } from '../storedAnswers';
import { type ExecutionEnvelope, isExecutionRecord } from './envelope';
import type { HeadRecord } from './head';

export interface AnswerRecord extends ExecutionEnvelope<'tovalin.localfirst.answer'> {
  question: FormQuestion;
  payload: AnswerPayload | null;
  /** For photos, signatures and files it follows the media, not the payload. */
  answered: boolean;
  /** The last change that the worker made to it. */
  dbFirstIntent?: AnswerIntent;
  /** Only where the execution was prepared from answers that the server held before. */
  reconciliation?: { base_cell: AnswerCell; intent: AnswerIntent };
}

export function validateAnswerRecord(stored: unknown, head: HeadRecord, questionId: string): AnswerRecord {
  // former versions stored an emptied answer without a yes or no
  const record = isRecord(stored) ? { ...stored, answered: stored.answered ?? false } : stored;
  const isSound =
    isExecutionRecord<AnswerRecord>(record, 'tovalin.localfirst.answer', head) &&
    isRecord(record.question) &&
    record.question.id === questionId &&
    typeof record.question.obrigatoria === 'boolean' &&
    typeof record.answered === 'boolean' &&
    (record.payload === null || isRecord(record.payload));
  const question = isSound && parse(snapshotForm.question, record.question);
  const answer = question && { ...record, question };
  return answer && hasSoundPayload(answer) ? answer : throwCoded('LOCALFIRST_ANSWER_INVALID');
}

function hasSoundPayload({ question, payload, answered }: AnswerRecord): boolean {
  if (payload && canonicalJson(normalizeAnswerPayload(question, payload)) !== canonicalJson(payload))
    return false;
  if (isMediaQuestion(question)) return true;
  return answered === (payload !== null && isQuestionAnswered(question, payload));
}

/** What the worker did to the answers. Those that nobody has touched here may have been given at a desk. */
export const intentsOf = (answers: readonly AnswerRecord[]): QuestionIntent[] =>
  answers.flatMap(({ question, dbFirstIntent, reconciliation }) => {
    const intent = dbFirstIntent ?? reconciliation?.intent;
    return intent ? [{ question_id: question.id, intent }] : [];
  });
