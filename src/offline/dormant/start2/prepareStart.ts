/**
 * Prepares an execution so that its first answer starts it on the server. Executions that the worker has begun are
 * never prepared again.
 */
import type { ExecutionStructure } from '../../../form/records/executionRecords';
import { digestCanonicalJson, sameJsonContent } from '../../../text/data/canonicalJson';
import { throwCoded } from '../../../text/data/codedErrors';
import { isUuid } from '../../../text/data/identifiers';
import { isRecord } from '../../../text/data/records';
import { isRecordOfUser } from '../../localFirst/records/envelope';
import { bindingScopeTuple } from '../../localFirst/records/keys';
import type { PreparationPlan } from '../../localFirst/records/prepared';
import type { StoreTransaction } from '../../localFirst/store/transaction';
import { OUTBOX_QUEUE_KEY } from '../../outbox/outboxRecords';
import { readRawOutbox } from '../../outbox/outboxStorage';
import { isRecordOwnedBy } from '../../vault/transactions/offlineScope';
import { findOfflineStartRecords } from './readStart';
import {
  type StartContextRecord,
  type StartIndexRecord,
  type StartQuestionRecord,
  type StartStructureRecord,
  start2RecordKeys,
} from './startRecords';

/**
 * Writes the plan, a blank record for each question, the structure and the context, and adds the
 * execution to the index. The checks for outbox answers, an existing preparation and leftovers
 * come before the first put.
 */
export async function prepareOfflineStart(
  tx: StoreTransaction,
  plan: PreparationPlan,
  structure: ExecutionStructure,
): Promise<void> {
  await assertNoAnswersInOutbox(tx);
  const storedRecords = await findOfflineStartRecords(tx);
  if (storedRecords) {
    // The generation is left out of the comparison by copying the stored one into the new plan. An
    // equal plan changes nothing, so entered answers and the old generation stay. Any other
    // difference throws, as new blank records would replace those answers.
    const { generation } = storedRecords.preparation;
    const isSame = sameJsonContent(storedRecords.preparation, { ...plan, generation });
    return isSame ? undefined : throwCoded('START2_REFRESH_PRESERVES_PENDING');
  }
  const keys = await start2RecordKeys(tx.binding);
  // There is no context at this point, so a plan or question record found under these keys belongs
  // to an incomplete set. It may hold answers and isn't overwritten.
  const leftovers = [keys.preparation, ...plan.questions.map(({ id }) => keys.question(id))];
  const found = await Promise.all(leftovers.map((key) => tx.get(key)));
  if (found.some((record) => record !== null)) throwCoded('START2_INCOMPLETE_STORAGE');

  const { binding, generation } = plan;
  // Shared by the records so that findOfflineStartRecords can tell that they belong to the same
  // preparation.
  const envelope = { version: 1, binding, generation } as const;
  tx.put(keys.preparation, plan);
  for (const { id } of plan.questions) {
    tx.put(keys.question(id), {
      kind: 'tovalin.start2.question',
      ...envelope,
      question_id: id,
      draft: null,
      revision: null,
      response_id: null,
      operations: [],
      confirmed: null,
    } satisfies StartQuestionRecord);
  }
  const structureRecord: StartStructureRecord = { kind: 'tovalin.start2.runner', ...envelope, structure };
  tx.put(keys.structure, structureRecord);
  // The digest and the ordered ids tie the context to this plan, and reading fails if either
  // differs. With no first answer, isValidOfflineStart also requires the null receipt, the null
  // initial digest and the local status PENDENTE.
  tx.put(keys.context, {
    kind: 'tovalin.start2.context',
    ...envelope,
    state: 'PREPARED',
    resume_state: null,
    official_status: 'PENDENTE',
    local_status: 'PENDENTE',
    first: null,
    receipt: null,
    initial_digest: null,
    preparation_digest: await digestCanonicalJson(plan),
    question_ids: plan.questions.map(({ id }) => id),
    error: null,
  } satisfies StartContextRecord);
  // The set keeps an id that is already listed from being added twice: [a, b] with b stays [a, b].
  const ids = await listOfflineStartExecutionIds(tx);
  tx.put(keys.index, {
    kind: 'tovalin.start2.index',
    version: 1,
    scope: bindingScopeTuple(binding),
    ids: [...new Set([...ids, binding.executionId])],
  } satisfies StartIndexRecord);
}

/** Throws if the outbox has answers of this execution, as they would be sent twice. */
export async function assertNoAnswersInOutbox(tx: StoreTransaction): Promise<void> {
  const queue = await tx.get(OUTBOX_QUEUE_KEY);
  if (queue === null) return;
  const isOwn =
    isRecordOwnedBy(queue, tx.binding) && queue.schemaVersion === 1 && Array.isArray(queue.operations);
  if (!isOwn) return throwCoded('START2_LEGACY_SCOPE_MISMATCH');
  // An entry without a valid execution id also counts against the execution, because nothing shows
  // that it belongs to another one.
  const isFree = (await readRawOutbox(tx, tx.binding)).every(
    (operation) =>
      isRecord(operation) &&
      isUuid(operation.execution_id) &&
      operation.execution_id !== tx.binding.executionId,
  );
  if (!isFree) throwCoded('START2_LEGACY_OPERATIONS_PRESENT');
}

/** Reads only one record of each execution, as the phone may have prepared hundreds. */
export async function listUnsentExecutionIds(tx: StoreTransaction): Promise<string[]> {
  const unsent: string[] = [];
  for (const id of await listOfflineStartExecutionIds(tx)) {
    const { keys } = await tx.forExecution(id);
    const context = (await tx.get(keys.start2Context)) as StartContextRecord | null;
    // An id in the index without a context means damaged storage. Skipping it could hide answers
    // that were never sent.
    const { first, state } = context ?? throwCoded('START2_INDEX_INVALID');
    // Without a first answer there is nothing that could start the execution. With one, any state
    // but SYNCED counts, including a conflict.
    if (first && state !== 'SYNCED') unsent.push(id);
  }
  return unsent;
}

async function listOfflineStartExecutionIds(tx: StoreTransaction): Promise<string[]> {
  const index = await tx.get((await start2RecordKeys(tx.binding)).index);
  if (index === null) return [];
  // A missing index means that nothing was prepared, but a damaged one throws: an empty list would
  // make prepared executions disappear, and the next put would overwrite their ids.
  const isSound =
    isRecordOfUser<StartIndexRecord>(index, 'tovalin.start2.index', tx.binding) &&
    Array.isArray(index.ids) &&
    index.ids.every(isUuid);
  return isSound ? index.ids : throwCoded('START2_INDEX_INVALID');
}
