/** Reads and writes the records of the outbox within one vault transaction. */
import type { OfflineProtocol } from '../../form/offlineEligibility';
import type { QuestionTypeCode } from '../../form/records/formRecords';
import type { NativeScope } from '../../native/tovalinOffline';
import { isRecord } from '../../text/data/records';
import { assertVaultEntryLimits } from '../localFirst/vaultEntries';
import { splitIntoJsonLists } from '../vault/splitIntoJsonLists';
import { isRecordOwnedBy, pickOwnerIds } from '../vault/transactions/offlineScope';
import { makeOldConflictPending } from './outboxOperations';
import {
  type OfflineAnswerOperation,
  OUTBOX_QUEUE_KEY,
  type OutboxPreparation,
  type OutboxQueueRecord,
  outboxPreparationKey,
} from './outboxRecords';
import type { OutboxTransaction } from './runnerStructures';

/** What the server has sent about a question, so that the next answer to it can be given without a connection. */
export interface OfferedPreparation {
  questionId: string;
  baseRevision: string;
  responseId?: string | null;
  protocol?: OfflineProtocol;
  answerType?: QuestionTypeCode;
  pendingStart?: boolean;
}

export async function putVaultEntry({ vault }: OutboxTransaction, key: string, value: object): Promise<void> {
  await vault.putJson(key, assertVaultEntryLimits(key, value));
}

export async function readOutboxOperations({
  vault,
  identity,
}: OutboxTransaction): Promise<OfflineAnswerOperation[]> {
  const operations = await readRawOutbox(vault, identity);
  return (operations as OfflineAnswerOperation[]).map(makeOldConflictPending);
}

interface ReadableVault {
  get(key: string): Promise<unknown>;
}

/** Returns the user's answers in the outbox without validating them. */
export async function readRawOutbox(vault: ReadableVault, owner: NativeScope): Promise<unknown[]> {
  const queue = await vault.get(OUTBOX_QUEUE_KEY);
  if (!isRecordOwnedBy(queue, owner)) return [];
  const parts = await Promise.all((await findOutboxPartKeys(queue, vault)).map((key) => vault.get(key)));
  const held = parseOutboxOperations(queue);
  const others = parts.flatMap(parseOutboxOperations);
  return [
    ...held,
    ...(queue.parts === undefined ? others.filter((other) => !hasNewerAnswer(other, held)) : others),
  ];
}

const parseOutboxOperations = (part: unknown): unknown[] =>
  isRecord(part) && Array.isArray(part.operations) ? part.operations : [];

/**
 * Whether a former app version, which knows only the first vault entry, has stored a newer answer to the question in
 * it.
 */
const hasNewerAnswer = (operation: unknown, held: readonly unknown[]) =>
  isRecord(operation) &&
  held.some(
    (other) =>
      isRecord(other) &&
      other.execution_id === operation.execution_id &&
      other.question_id === operation.question_id &&
      String(other.created_at) > String(operation.created_at),
  );

/** Splits a long outbox into several vault entries, as their size is limited. The first has the oldest answers. */
export async function writeOutbox(
  { vault, identity }: OutboxTransaction,
  operations: OfflineAnswerOperation[],
): Promise<void> {
  const before = await vault.get(OUTBOX_QUEUE_KEY);
  const [oldest = '[]', ...others] = splitIntoJsonLists(operations);
  const head: Omit<OutboxQueueRecord, 'operations'> = {
    schemaVersion: 1,
    ...pickOwnerIds(identity),
    updatedAt: new Date().toISOString(),
    parts: others.length,
  };
  const spare = isRecordOwnedBy(before, identity)
    ? (await findOutboxPartKeys(before, vault)).slice(others.length)
    : [];
  await Promise.all([
    vault.putJson(OUTBOX_QUEUE_KEY, `${JSON.stringify(head).slice(0, -1)},"operations":${oldest}}`),
    ...listOutboxPartKeys(others.length).map((key, place) =>
      vault.putJson(key, `{"operations":${others[place]}}`),
    ),
    ...spare.map((key) => vault.put(key, null)),
  ]);
}

const outboxPartKey = (place: number) => `${OUTBOX_QUEUE_KEY}:${place + 1}`;
const listOutboxPartKeys = (parts: number) =>
  Array.from({ length: parts }, (_, place) => outboxPartKey(place));

/** Returns the keys of the further vault entries. Former app versions drop their number, so they are counted then. */
async function findOutboxPartKeys(
  { parts }: Record<string, unknown>,
  vault: ReadableVault,
): Promise<string[]> {
  if (parts !== undefined) return listOutboxPartKeys(Number(parts));
  let found = 0;
  while (isRecord(await vault.get(outboxPartKey(found)))) found += 1;
  return listOutboxPartKeys(found);
}

export function writeOfflineAnswerPreparation(
  tx: OutboxTransaction,
  executionId: string,
  questionId: string,
  protocol: OfflineProtocol,
  preparation: OutboxPreparation | null,
): Promise<void> {
  const record = { schemaVersion: 1, ...pickOwnerIds(tx.identity), preparation };
  return putVaultEntry(tx, outboxPreparationKey(executionId, questionId, protocol), record);
}

export function buildOfflineAnswerPreparation(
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
