/** Reading and writing the records of the answer queue, within one transaction. */
import type { OfflineProtocol } from '../../form/offlineEligibility';
import type { QuestionTypeCode } from '../../form/records/formRecords';
import { assertVaultEntryLimits } from '../localFirst/vaultEntries';
import { isOwnRecord, ownerOf } from '../vault/transactions/offlineScope';
import {
  type OfflineAnswerOperation,
  OUTBOX_QUEUE_KEY,
  type OutboxPreparation,
  outboxPreparationKey,
} from './outboxRecords';
import type { OutboxTransaction } from './runnerStructures';

/** What the server has said of a question, so that the next answer to it can be given without a connection. */
export interface OfferedPreparation {
  questionId: string;
  baseRevision: string;
  responseId?: string | null;
  protocol?: OfflineProtocol;
  answerType?: QuestionTypeCode;
  pendingStart?: boolean;
}

export async function put({ vault }: OutboxTransaction, key: string, value: object): Promise<void> {
  assertVaultEntryLimits(key, value);
  await vault.put(key, value);
}

export async function readOperations({
  vault,
  identity,
}: OutboxTransaction): Promise<OfflineAnswerOperation[]> {
  const record = await vault.get(OUTBOX_QUEUE_KEY);
  return isOwnRecord(record, identity) ? (record.operations as OfflineAnswerOperation[]) : [];
}

export function writeOutboxQueue(tx: OutboxTransaction, operations: OfflineAnswerOperation[]): Promise<void> {
  return put(tx, OUTBOX_QUEUE_KEY, {
    schemaVersion: 1,
    ...ownerOf(tx.identity),
    updatedAt: new Date().toISOString(),
    operations,
  });
}

export function writePreparation(
  tx: OutboxTransaction,
  executionId: string,
  questionId: string,
  protocol: OfflineProtocol,
  preparation: OutboxPreparation | null,
): Promise<void> {
  const record = { schemaVersion: 1, ...ownerOf(tx.identity), preparation };
  return put(tx, outboxPreparationKey(executionId, questionId, protocol), record);
}

export function preparationOf(
  executionId: string,
  protocol: OfflineProtocol,
  { questionId, baseRevision, responseId, answerType, pendingStart }: OfferedPreparation,
  isPending: boolean,
): OutboxPreparation {
  return {
    protocol,
    ...(protocol === 2 && { answer_type: answerType }),
    execution_id: executionId,
    question_id: questionId,
    base_revision: baseRevision,
    response_id: responseId ?? null,
    cached_at: new Date().toISOString(),
    ...(pendingStart && isPending && { pending_start: true as const }),
  };
}
