/**
 * Records of the outbox: forms of executions that were opened on this phone, for each question the revision that its
 * next answer is based on, and the answers to send.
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
  /** The server has refused this user access to the execution. Only a new copy from the server can be used again. */
  blocked: boolean;
}

export interface OutboxPreparation {
  protocol: OfflineProtocol;
  answer_type?: QuestionTypeCode;
  execution_id: string;
  question_id: string;
  /** Revision of the server's answer that the next one changes. */
  base_revision: string;
  response_id: string | null;
  /** The answer with that revision. Stored only if the phone's copy has a newer one, whose revision is unknown. */
  answer?: AnswerPayload;
  cached_at: string;
  /** Set if the next answer also starts the execution. */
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
  /** Revision that the next answer to the question is based on. */
  result_revision: text(),
  /** This and the next two are sent if the answer has started its execution. */
  pending_start: optional(required.flag),
  execution_status: optional(required.text),
  started_at: optional(required.text),
});
export type OfflineReceipt = Infer<typeof offlineReceipt>;

export type OutboxOperationState = 'PENDING' | 'SENDING' | 'CONFIRMED' | 'CONFLICT';

export interface OfflineAnswerOperation {
  protocol: OfflineProtocol;
  answer_type?: QuestionTypeCode;
  /** Idempotency key: the server ignores a repeated operation. */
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
  /** Newer content, sent after the server has confirmed this answer. */
  next_draft?: AnswerPayload;
  offline_receipt?: OfflineReceipt;
  /** `updated_at` of the confirmed answer, by the server's clock. Missing in records of former app versions. */
  taken_at?: string;
  /** The server's last refusal. If the state is `PENDING`, the answer is retried. */
  last_error_code?: string;
  last_error_message?: string;
  refused?: RefusalHistory;
  /** The answer was sent, but no response came, so the server may have it. */
  is_unanswered?: true;
  /** Set for each `CONFLICT`. Missing in records of former app versions, which stored every refusal as a conflict. */
  is_final?: true;
}

export interface OutboxQueueRecord extends NativeScope {
  schemaVersion: 1;
  updatedAt: string;
  operations: OfflineAnswerOperation[];
  /**
   * Number of further vault entries, which hold the newer answers of a long outbox. Missing in records of former app
   * versions.
   */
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
