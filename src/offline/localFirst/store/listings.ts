/** Lists of this phone's executions: those finished, those waiting for the server, and those in conflict. */
import { isAcceptedByServer, type LocalFirstState } from '../../../form/localFirstState';
import { type ExecutionRecord, type RoutineRow, routineRow } from '../../../form/records/executionRecords';
import type { DbFirstReceipt } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { parse } from '../../../text/data/schema';
import { mayFillExecutions } from '../../routine/routinePermission';
import { parseWorkItem, type WorkItem } from '../../workPackage/workPackageRecords';
import { errorCodeForEndedStatus } from '../records/errorCodes';
import type { HeadRecord } from '../records/head';
import { type ExecutionProgress, toExecutionProgress } from '../records/progress';
import {
  addIdToList,
  addQueuedToFinishedIndex,
  loadFinishedIndex,
  parseExecutionQueue,
  readActiveIndex,
} from '../records/scopeIndexes';
import { isDiscardedByServer } from '../upload/dispositions';
import { isExecutionUntouched } from './copyRemoval';
import { isExecutionDamaged } from './reading';
import { isDraftUpToDate } from './sending/drafts';
import type { StoreTransaction } from './transaction';

type ExecutionForList = RoutineRow | ExecutionRecord;

export interface ListedExecution {
  id: string;
  state: LocalFirstState;
  conflictCode?: string | null;
  /** The server's message, if it refused the finish. */
  refusal?: string;
  workItem: WorkItem | null;
  execution: ExecutionForList;
}

export interface FinishedExecution extends ListedExecution {
  /** Position in the list, from 1. */
  sequence: number;
  finalizedAt: string;
}

/**
 * Skips executions with damaged records, so that the others are still listed. Failures of the vault aren't hidden by
 * this, as they end the whole transaction.
 */
async function skipDamagedRows<Row>(rows: readonly Promise<Row>[]): Promise<Row[]> {
  const outcomes = await Promise.allSettled(rows);
  return outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : []));
}

/** Finished executions, in the order of finishing. */
export async function finished(tx: StoreTransaction): Promise<FinishedExecution[]> {
  const index = addQueuedToFinishedIndex(
    loadFinishedIndex(await tx.get(tx.keys.finished), tx.binding),
    await tx.readExecutionQueue(),
  );
  const rows = await skipDamagedRows(
    index.rows.map(async ({ id, sequence }) => {
      const own = await tx.forExecution(id);
      const head = await own.findExecutionHead();
      if (!head?.finalized_at || head.state === 'EM_PREENCHIMENTO_LOCAL') {
        return throwCoded('LOCALFIRST_FINISHED_INDEX_INVALID');
      }
      const { structure } = await own.readPreparedRecord(head);
      const workItem = await findWorkPackageItem(own);
      return {
        id,
        sequence,
        state: head.state,
        finalizedAt: head.finalized_at,
        workItem,
        execution: structure.execution,
      };
    }),
  );
  return rows.sort((a, b) => a.sequence - b.sequence);
}

/** Finished executions that still have to be sent, in the order of sending. */
export async function pendingFinished(tx: StoreTransaction): Promise<FinishedExecution[]> {
  const { ids } = await tx.readExecutionQueue();
  const rows = ids.map(async (id, place) => {
    const own = await tx.forExecution(id);
    const sequence = place + 1;
    return buildQueuedExecutionRow(own, sequence).catch(async () => ({
      ...(await buildDamagedExecutionRow(own)),
      sequence,
      finalizedAt: '',
    }));
  });
  return Promise.all(rows);
}

/** Keeps a damaged execution visible, as its answers may exist nowhere else. */
async function buildDamagedExecutionRow(tx: StoreTransaction): Promise<ListedExecution> {
  const { executionId: id } = tx.binding;
  const workItem = await findWorkPackageItem(tx);
  const execution = workItem?.routine ?? parse(routineRow, { id }) ?? throwCoded('LOCALFIRST_HEAD_INVALID');
  return { id, state: 'CONFLITO', conflictCode: 'LOCALFIRST_HEAD_INVALID', workItem, execution };
}

async function buildQueuedExecutionRow(tx: StoreTransaction, sequence: number): Promise<FinishedExecution> {
  const head = (await tx.findExecutionHead()) ?? throwCoded('LOCALFIRST_QUEUE_INVALID');
  const { state, finalized_at, error, error_sentence } = head;
  const isWaiting =
    state !== 'EM_PREENCHIMENTO_LOCAL' &&
    !isAcceptedByServer(head) &&
    isUuid(head.package_id) &&
    isSha256Hex(head.package_digest);
  if (!isWaiting || !finalized_at) throwCoded('LOCALFIRST_QUEUE_INVALID');
  const { executionId: id } = tx.binding;
  const shown = await readExecutionForList(tx, head);
  const conflict = state === 'CONFLITO' && error && { conflictCode: error };
  const refusal = error && error_sentence && { refusal: error_sentence };
  return { id, sequence, state, ...conflict, ...refusal, finalizedAt: finalized_at, ...shown };
}

async function readExecutionForList(tx: StoreTransaction, head: HeadRecord) {
  const workItem = await findWorkPackageItem(tx);
  const execution: ExecutionForList =
    workItem?.routine ?? (await tx.readPreparedRecord(head)).structure.execution;
  return { workItem, execution };
}

/** Returns null if the work item is missing or damaged, as lists only take names from it. */
const findWorkPackageItem = async (tx: StoreTransaction): Promise<WorkItem | null> =>
  parseWorkItem(await tx.get(tx.keys.workItem), tx.binding, tx.binding.executionId);

/** Reads everything that the worker's list needs from the phone, in one transaction. */
export async function auxiliaryGridState(tx: StoreTransaction, requestedIds: readonly string[]) {
  if (!requestedIds.every(isUuid)) throwCoded('LOCALFIRST_EXECUTION_INVALID');
  const queue = await tx.readExecutionQueue();
  const stored = await tx.get(tx.keys.active);
  const index = stored === null ? null : readActiveIndex(stored, tx.binding);
  const activeIds = index?.ids ?? (await rebuildActiveIndex(tx, [...requestedIds, ...queue.ids]));
  const { rows } = loadFinishedIndex(await tx.get(tx.keys.finished), tx.binding);
  // includes finished executions: the worker's list contains them until the next download, and must not show them as
  // open
  const known = new Set([...activeIds, ...queue.ids, ...rows.map(({ id }) => id)]);
  const views: Record<string, ExecutionProgress> = {};
  await skipDamagedRows(
    requestedIds
      .filter((id) => known.has(id))
      .map(async (id) => {
        const head = await (await tx.forExecution(id)).findExecutionHead();
        if (head) views[id] = toExecutionProgress(head);
      }),
  );
  return { finishedRows: await pendingFinished(tx), views };
}

async function rebuildActiveIndex(tx: StoreTransaction, candidates: readonly string[]): Promise<string[]> {
  let index = readActiveIndex(null, tx.binding);
  for (const id of new Set(candidates)) {
    const own = await tx.forExecution(id);
    const head = (await own.get(own.keys.head)) as HeadRecord | null;
    const isActive = head !== null && (head.started || head.state !== 'EM_PREENCHIMENTO_LOCAL');
    if (index && isActive) index = addIdToList(index, id);
  }
  if (index) tx.put(tx.keys.active, index);
  return index?.ids ?? [];
}

/** Executions outside the queue that are in conflict or can't be read. */
export async function listRetainedConflicts(tx: StoreTransaction): Promise<ListedExecution[]> {
  const rows = (await listActiveExecutionsOutsideQueue(tx)).map(({ own, head }) =>
    head
      ? buildConflictingExecutionRow(own, head).catch(() => buildDamagedExecutionRow(own))
      : buildDamagedExecutionRow(own),
  );
  return (await Promise.all(rows)).filter((row) => row !== null);
}

/** Null if the execution has no conflict. */
async function buildConflictingExecutionRow(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<ListedExecution | null> {
  const receipt = await readReceiptOfDiscardedUpload(tx, head);
  const shown = await readExecutionForList(tx, head);
  // the worker's list leaves out executions that contradict the work package, so they are listed as conflicts, unless
  // the former upload has completed them
  const conflict = head.state === 'CONFIRMADA_SERVIDOR' ? null : shown.workItem?.conflict;
  if (head.state !== 'CONFLITO' && !receipt && !conflict) return null;
  const conflictCode = receipt ? errorCodeFromReceipt(receipt) : (head.error ?? conflict);
  return { id: tx.binding.executionId, state: 'CONFLITO', conflictCode, ...shown };
}

/** Returns the server's receipt if it says that the upload was discarded, otherwise null. */
async function readReceiptOfDiscardedUpload(
  tx: StoreTransaction,
  head: HeadRecord,
): Promise<DbFirstReceipt | null> {
  if (head.version !== 2 || head.state !== 'PROCESSADA_SERVIDOR') return null;
  const receipt = (await tx.get(tx.keys.dbReceipt)) as DbFirstReceipt | null;
  return isDiscardedByServer(receipt) ? receipt : null;
}

const errorCodeFromReceipt = ({ disposition, execution_status }: DbFirstReceipt) =>
  errorCodeForEndedStatus(disposition === 'DISCARDED_DELETED' ? 'DELETED' : execution_status);

interface ActiveExecution {
  own: StoreTransaction;
  /** Null if a record is damaged, so that the progress is unknown. */
  head: HeadRecord | null;
}

async function listActiveExecutionsOutsideQueue(tx: StoreTransaction): Promise<ActiveExecution[]> {
  const queued = new Set((await tx.readExecutionQueue()).ids);
  const ids = readActiveIndex(await tx.get(tx.keys.active), tx.binding)?.ids ?? [];
  const found = await Promise.all(
    ids
      .filter((id) => !queued.has(id))
      .map(async (id) => {
        const own = await tx.forExecution(id);
        return own.findExecutionHead().then(
          (head) => (head ? [{ own, head }] : []),
          () => [{ own, head: null }],
        );
      }),
  );
  return found.flat();
}

/**
 * Counts executions that need the server or the worker: all entries of the send queue, those begun but not yet sent,
 * and discarded ones whose media are still to be deleted.
 */
export async function countPendingWork(tx: StoreTransaction): Promise<number> {
  const pending = new Set(parseExecutionQueue(await tx.get(tx.keys.cleanupQueue), tx.binding).ids);
  for (const id of (await tx.readExecutionQueue()).ids) pending.add(id);
  for (const { own } of await listPendingExecutionsOutsideQueue(tx)) pending.add(own.binding.executionId);
  return pending.size;
}

/**
 * Counts the pending executions that can't be sent, as the server refuses them, they have ended elsewhere, or their
 * records are damaged. If the first readable execution in the queue can't be sent, all after it count as well.
 */
export async function countRefusedExecutions(tx: StoreTransaction): Promise<number> {
  // users who may no longer fill executions can't send any
  if (!mayFillExecutions(tx.unlock.permissions)) return countPendingWork(tx);
  const others = (await listPendingExecutionsOutsideQueue(tx)).filter(
    ({ head }) => isUploadBlocked(head) || (head && isAcceptedByServer(head)),
  );
  return others.length + (await countBlockedExecutionsInQueue(tx));
}

async function countBlockedExecutionsInQueue(tx: StoreTransaction): Promise<number> {
  const { ids } = await tx.readExecutionQueue();
  for (const [damaged, id] of ids.entries()) {
    const own = await tx.forExecution(id);
    if (!(await isExecutionDamaged(own)))
      return isUploadBlocked(await own.findExecutionHead()) ? ids.length : damaged;
  }
  return ids.length;
}

const isUploadBlocked = (head: HeadRecord | null) =>
  head === null || head.state === 'CONFLITO' || head.refused !== undefined;

async function listPendingExecutionsOutsideQueue(tx: StoreTransaction): Promise<ActiveExecution[]> {
  const found = await Promise.all(
    (await listActiveExecutionsOutsideQueue(tx)).map(async ({ own, head }) => {
      const isWaiting = head && (await isExecutionPending(own, head).catch(() => null));
      if (isWaiting === null) return [{ own, head: null }];
      return isWaiting ? [{ own, head }] : [];
    }),
  );
  return found.flat();
}

async function isExecutionPending(tx: StoreTransaction, head: HeadRecord): Promise<boolean> {
  if (isAcceptedByServer(head)) return (await readReceiptOfDiscardedUpload(tx, head)) !== null;
  if (head.state !== 'EM_PREENCHIMENTO_LOCAL') return true;
  return !(await isExecutionUntouched(tx, head)) && !(await isDraftUpToDate(tx, head));
}
