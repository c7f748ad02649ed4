/**
 * Stores executions that the server prepared, so that they can be filled without a connection. Executions that the
 * worker has begun are never overwritten.
 */
import { isAcceptedByServer } from '../../../../form/localFirstState';
import type { ExecutionStructure } from '../../../../form/records/executionRecords';
import { throwCoded } from '../../../../text/data/codedErrors';
import { randomUuid } from '../../../../text/data/identifiers';
import { isRecord } from '../../../../text/data/records';
import { readRawOutbox } from '../../../outbox/outboxStorage';
import { parseWorkIndex, updateWorkIndexRows } from '../../../workPackage/workPackageRecords';
import type { AnswerRecord } from '../../records/answer';
import { isSameOfflineBinding } from '../../records/envelope';
import type { HeadRecord } from '../../records/head';
import { listReconciliationVaultKeys } from '../../records/keys';
import { isPreparationReusable } from '../../records/preparationContext';
import type { PreparedRecord } from '../../records/prepared';
import { isExecutionUntouched } from '../copyRemoval';
import type { StoreTransaction } from '../transaction';
import type { ExecutionToPrepare, PlannedPreparation } from './preparationPlan';

/**
 * `replace` overwrites a copy that the worker hasn't begun. The worker's lists show the execution as begun only after
 * the worker's first entry.
 */
export async function prepare(
  tx: StoreTransaction,
  { plan, structure, context, workItem, illustrations }: PlannedPreparation,
  { replace = false } = {},
): Promise<void> {
  tx.assertCanFinishExecutions();
  const { binding } = plan;
  if (!isSameOfflineBinding({ ...tx.binding, snapshotDigest: binding.snapshotDigest }, binding)) {
    throwCoded('LOCALFIRST_PREPARATION_INVALID');
  }
  await assertExecutionNotInOtherStores(tx);
  await (replace ? removeUntouchedExecutionCopy(tx) : assertExecutionNotOnPhone(tx));

  const owner = { binding, generation: randomUuid() };
  const questions = plan.questions.map((question) => ({
    ...question,
    obrigatoria: question.obrigatoria === true,
  }));
  for (const question of questions) {
    const blank = { kind: 'tovalin.localfirst.answer', version: 1, ...owner, question } as const;
    tx.put(tx.keys.answer(question.id), { ...blank, payload: null, answered: false } satisfies AnswerRecord);
  }
  tx.put(tx.keys.prepared, {
    kind: 'tovalin.localfirst.prepared',
    version: 1,
    ...owner,
    plan,
    structure,
    ...(context && { preparation_context: context }),
  } satisfies PreparedRecord);
  tx.put(tx.keys.head, {
    kind: 'tovalin.localfirst.head',
    version: 1,
    ...owner,
    state: 'EM_PREENCHIMENTO_LOCAL',
    question_ids: questions.map(({ id }) => id),
    answered: 0,
    required: questions.filter(({ obrigatoria }) => obrigatoria).length,
    started: false,
    finalized_at: null,
    package_id: null,
    package_digest: null,
    error: null,
  } satisfies HeadRecord);
  if (illustrations) tx.put(illustrations.key, illustrations.value);
  if (workItem) tx.put(tx.keys.workItem, workItem);
}

/** Prepares executions that the phone doesn't hold. If one fails, none is stored. */
export async function prepareExecutions(
  tx: StoreTransaction,
  planned: readonly PlannedPreparation[],
): Promise<void> {
  const outcomes = await Promise.allSettled(
    planned.map(async (one) => prepare(await tx.forExecution(one.plan.binding.executionId), one)),
  );
  // thrown only when all preparations have ended, as the others would write after the end of the transaction
  for (const outcome of outcomes) if (outcome.status === 'rejected') throw outcome.reason;
}

/** An execution that is also in another store would be sent twice, and a discarded one must not come back. */
async function assertExecutionNotInOtherStores(tx: StoreTransaction): Promise<void> {
  const { keys, binding } = tx;
  const [start, outbox, discarded] = await Promise.all([
    tx.get(keys.start2Context),
    readRawOutbox(tx, binding),
    tx.get(keys.discard),
  ]);
  if (start !== null) throwCoded('LOCALFIRST_LEGACY_START2_PRESENT');
  const isQueued = outbox.some(
    (operation) => isRecord(operation) && operation.execution_id === binding.executionId,
  );
  if (isQueued) throwCoded('LOCALFIRST_LEGACY_OUTBOX_PRESENT');
  if (discarded !== null) throwCoded('LOCALFIRST_DISCARDED');
}

async function assertExecutionNotOnPhone(tx: StoreTransaction): Promise<void> {
  if ((await tx.findExecutionHead()) !== null) throwCoded('LOCALFIRST_ALREADY_PREPARED');
  const { prepared, packet } = tx.keys;
  const leftovers = await Promise.all([tx.get(prepared), tx.get(packet)]);
  if (leftovers.some((record) => record !== null)) throwCoded('LOCALFIRST_INCOMPLETE_STORAGE');
}

async function removeUntouchedExecutionCopy(tx: StoreTransaction): Promise<void> {
  if (!(await isExecutionUntouched(tx, await tx.readExecutionHead())))
    throwCoded('WORK_PACKAGE_LOCAL_CONFLICT');
  // records of the previous preparation would be invalid now, even if they are empty
  tx.remove(...listReconciliationVaultKeys(tx.keys), tx.keys.mediaIndex, tx.keys.mediaPending);
}

/**
 * Lets the worker continue an execution that a planner had removed or changed, and that the server now delivers as it
 * was before. Finished executions need nothing, as the queue retries them.
 */
export async function resumeExecutionRestoredByPlanner(
  tx: StoreTransaction,
  { execution }: Pick<ExecutionStructure, 'execution'>,
  { base_revision, preparation_context: context }: ExecutionToPrepare['preparation'],
): Promise<boolean> {
  const head = await tx.readExecutionHead();
  if (head.package_id || isAcceptedByServer(head) || (await isExecutionUntouched(tx, head))) return false;
  const prepared = await tx.readPreparedRecord(head);
  const held = { execution: prepared.structure.execution, context };
  const isAsBefore =
    prepared.plan.base_revision === base_revision &&
    (await isPreparationReusable(head.binding, held, { execution, context }));
  if (!isAsBefore) return false;
  tx.put(tx.keys.prepared, { ...prepared, preparation_context: context } satisfies PreparedRecord);
  await reopenExecutionForFilling(tx);
  const workItem = await tx.get(tx.keys.workItem);
  if (isRecord(workItem)) tx.put(tx.keys.workItem, { ...workItem, conflict: null });
  return true;
}

/** Ends a conflict, so that the worker can go on filling. */
export async function reopenExecutionForFilling(tx: StoreTransaction): Promise<void> {
  const head = await tx.readExecutionHead();
  tx.put(tx.keys.head, { ...head, state: 'EM_PREENCHIMENTO_LOCAL', error: null } satisfies HeadRecord);
}

/** Makes the next download deliver the execution again, with everything that the phone has lost of it. */
export async function requestExecutionRedownload(tx: StoreTransaction): Promise<void> {
  const index = parseWorkIndex(await tx.get(tx.keys.workIndex), tx.binding);
  const row = index.rows.find(({ id }) => id === tx.binding.executionId);
  if (!row || row.retry_preparation) return;
  tx.put(tx.keys.workIndex, updateWorkIndexRows(index, [{ ...row, retry_preparation: true }]));
}

/**
 * Whether the phone's copy can stay when the server delivers the execution again. A new revision counts only if this
 * phone has sent no draft, as drafts change the revision.
 */
export async function canReusePreparation(
  tx: StoreTransaction,
  { execution }: Pick<ExecutionStructure, 'execution'>,
  { base_revision, preparation_context }: ExecutionToPrepare['preparation'],
): Promise<boolean> {
  tx.assertCanFinishExecutions();
  const head = await tx.readExecutionHead();
  const workItem = await tx.get(tx.keys.workItem);
  const isInConflict = head.state === 'CONFLITO' || (isRecord(workItem) && Boolean(workItem.conflict));
  if (isInConflict) throwCoded('WORK_PACKAGE_LOCAL_CONFLICT');
  const { plan, structure, preparation_context: context } = await tx.readPreparedRecord(head);
  if (plan.base_revision !== base_revision && (await tx.get(tx.keys.draft)) === null) return false;
  return isPreparationReusable(
    head.binding,
    { execution: structure.execution, context },
    { execution, context: preparation_context },
  );
}
