/**
 * What the outbox keeps: the forms of executions that were opened on this phone, for each question what its next answer
 * builds on, and the answers that wait to travel, each by itself.
 */
import type { OfflineProtocol } from '../../form/offlineEligibility';
import type { AnswerPayload, ExecutionStructure } from '../../form/records/executionRecords';
import type { QuestionTypeCode } from '../../form/records/formRecords';
import type { NativeScope } from '../../native/tovalinOffline';
import { type Infer, id, number, optional, record, required, text } from '../../text/data/schema';
import type { RefusalHistory } from '../refusals';
import type { OfflineIdentity } from '../vault/offlineAvailability';

export interface RunnerStructureRecord extends OfflineIdentity {
  structure: ExecutionStructure;
  /** The server has refused the execution to this person: only a new copy makes it usable again. */
  blocked: boolean;
}

export interface OutboxPreparation {
  protocol: OfflineProtocol;
  answer_type?: QuestionTypeCode;
  execution_id: string;
  question_id: string;
  /** The server's revision of the answer that the next one changes. */
  base_revision: string;
  response_id: string | null;
  /** That answer. Stored only where the phone's copy has a newer one, whose revision it doesn't know. */
  answer?: AnswerPayload;
  cached_at: string;
  /** The first answer also starts the execution. */
  pending_start?: true;
}

export interface OutboxPreparationRecord extends NativeScope {
  preparation: OutboxPreparation | null;
}

export const offlineReceipt = record({
  state: text(),
  protocol: number(),
  operation_id: text(),
  response_id: id,
  base_revision: text(),
  /** What the next answer to the question builds on. */
  result_revision: text(),
  /** With these three the first answer to an execution has started it. */
  pending_start: optional(required.flag),
  execution_status: optional(required.text),
  started_at: optional(required.text),
});
export type OfflineReceipt = Infer<typeof offlineReceipt>;

export type OutboxOperationState = 'PENDING' | 'SENDING' | 'CONFIRMED' | 'CONFLICT';

export interface OfflineAnswerOperation {
  protocol: OfflineProtocol;
  answer_type?: QuestionTypeCode;
  /** The server does nothing new for an id that it knows. */
  operation_id: string;
  execution_id: string;
  question_id: string;
  response_id: string | null;
  method: 'POST' | 'PUT';
  payload: AnswerPayload;
  pending_start?: true;
  base_revision: string;
  state: OutboxOperationState;
  created_at: string;
  updated_at: string;
  /** What was answered since: it goes out once this one is confirmed. */
  next_draft?: AnswerPayload;
  offline_receipt?: OfflineReceipt;
  /** `updated_at` of the confirmed answer, by the server's clock. Missing in records of former versions. */
  taken_at?: string;
  /** The server's word when it last refused the answer: one that is `PENDING` all the same goes out again. */
  last_error_code?: string;
  last_error_message?: string;
  refused?: RefusalHistory;
  /** Sent, and no response has come yet: nobody knows whether it has arrived. */
  is_unanswered?: true;
  /** Set for each `CONFLICT` since phones know that only some refusals are final. */
  is_final?: true;
}

export interface OutboxQueueRecord extends NativeScope {
  schemaVersion: 1;
  updatedAt: string;
  operations: OfflineAnswerOperation[];
  /** How many entries beside this one hold the newer answers of a long outbox. Former versions don't say. */
  parts?: number;
}

export const OUTBOX_QUEUE_KEY = 'outbox:v1:queue';
export const OUTBOX_GRANT_KEY = 'auth:v1:grant';

export const runnerStructureKey = (executionId: string) => `runner:v1:structure:${executionId}`;

export const outboxPreparationKey = (
  executionId: string,
  questionId: string,
  protocol: OfflineProtocol = 1,
) => `outbox:v${protocol}:prep:${executionId}:${questionId}`;
