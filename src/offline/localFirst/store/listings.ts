/** The executions of this phone in lists: what was finished, what waits for the server, and what needs the worker. */
import { isAcceptedByServer, type LocalFirstState } from '../../../form/localFirstState';
import { type ExecutionRecord, type RoutineRow, routineRow } from '../../../form/records/executionRecords';
import type { DbFirstReceipt } from '../../../form/records/uploadRecords';
import { throwCoded } from '../../../text/data/codedErrors';
import { isSha256Hex } from '../../../text/data/digests';
import { isUuid } from '../../../text/data/identifiers';
import { parse } from '../../../text/data/schema';
import { mayFillExecutions } from '../../routine/routinePermission';
import { readWorkItem, type WorkItem } from '../../workPackage/workRecords';
import { endingCode } from '../records/errorCodes';
import type { HeadRecord } from '../records/head';
import { type ExecutionProgress, progressOf } from '../records/progress';
import { loadFinishedIndex, loadQueue, readActiveIndex, withId, withQueued } from '../records/scopeIndexes';
import { isThrownAway } from '../upload/dispositions';
import { isDamaged } from './reading';
import { isDraftCurrent } from './sending/drafts';
import type { StoreTransaction } from './transaction';
import { isUntouched } from './withdrawal';

type ShownExecution = RoutineRow | ExecutionRecord;

export interface ListedExecution {
  id: string;
  state: LocalFirstState;
  conflictCode?: string | null;
  /** The server's own sentence, where it has refused the finish. */
  refusal?: string;
  workItem: WorkItem | null;
  /** As the worker's list shows it. */
  execution: ShownExecution;
}

export interface FinishedExecution extends ListedExecution {
  /** From 1, in the order of the list. */
  sequence: number;
  finalizedAt: string;
}

/**
 * One damaged record hides its own execution, and no other. What the vault itself refuses fails all the same: its
 * transaction ends with it.
 */
async function readable<Row>(rows: readonly Promise<Row>[]): Promise<Row[]> {
  const outcomes = await Promise.allSettled(rows);
  return outcomes.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : []));
}

/** In the order of finishing. */
export async function finished(tx: StoreTransaction): Promise<FinishedExecution[]> {
  const index = withQueued(loadFinishedIndex(await tx.get(tx.keys.finished), tx.place), await tx.queue());
  const rows = await readable(
    index.rows.map(async ({ id, sequence }) => {
      const own = await tx.forExecution(id);
      const head = await own.findHead();
      if (!head?.finalized_at || head.state === 'EM_PREENCHIMENTO_LOCAL') {
        return throwCoded('LOCALFIRST_FINISHED_INDEX_INVALID');
      }
      const { structure } = await own.prepared(head);
      const workItem = await workItemOf(own);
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

/** In the order of sending. */
export async function pendingFinished(tx: StoreTransaction): Promise<FinishedExecution[]> {
  const { ids } = await tx.queue();
  const rows = ids.map(async (id, place) => {
    const own = await tx.forExecution(id);
    const sequence = place + 1;
    return queuedRow(own, sequence).catch(async () => ({
      ...(await damagedRow(own)),
      sequence,
      finalizedAt: '',
    }));
  });
  return Promise.all(rows);
}

/** What the phone can't read may be work that stands nowhere else: it is never left out without a word. */
async function damagedRow(tx: StoreTransaction): Promise<ListedExecution> {
  const { executionId: id } = tx.place;
  const workItem = await workItemOf(tx);
  const execution = workItem?.routine ?? parse(routineRow, { id }) ?? throwCoded('LOCALFIRST_HEAD_INVALID');
  return { id, state: 'CONFLITO', conflictCode: 'LOCALFIRST_HEAD_INVALID', workItem, execution };
}

async function queuedRow(tx: StoreTransaction, sequence: number): Promise<FinishedExecution> {
  const head = (await tx.findHead()) ?? throwCoded('LOCALFIRST_QUEUE_INVALID');
  const { state, finalized_at, error, error_sentence } = head;
  const isWaiting =
    state !== 'EM_PREENCHIMENTO_LOCAL' &&
    !isAcceptedByServer(head) &&
    isUuid(head.package_id) &&
    isSha256Hex(head.package_digest);
  if (!isWaiting || !finalized_at) throwCoded('LOCALFIRST_QUEUE_INVALID');
  const { executionId: id } = tx.place;
  const shown = await shownExecution(tx, head);
  const conflict = state === 'CONFLITO' && error && { conflictCode: error };
  const refusal = error && error_sentence && { refusal: error_sentence };
  return { id, sequence, state, ...conflict, ...refusal, finalizedAt: finalized_at, ...shown };
}

async function shownExecution(tx: StoreTransaction, head: HeadRecord) {
  const workItem = await workItemOf(tx);
  const execution: ShownExecution = workItem?.routine ?? (await tx.prepared(head)).structure.execution;
  return { workItem, execution };
}

/** Null also for one that is damaged, as only names are read from it. */
const workItemOf = async (tx: StoreTransaction): Promise<WorkItem | null> =>
  readWorkItem(await tx.get(tx.keys.workItem), tx.place, tx.place.executionId);

/** Everything that the worker's list needs to know of the phone, in one look. */
export async function auxiliaryGridState(tx: StoreTransaction, requestedIds: readonly string[]) {
  if (!requestedIds.every(isUuid)) throwCoded('LOCALFIRST_EXECUTION_INVALID');
  const queue = await tx.queue();
  const stored = await tx.get(tx.keys.active);
  const index = stored === null ? null : readActiveIndex(stored, tx.place);
  const activeIds = index?.ids ?? (await rebuildActiveIndex(tx, [...requestedIds, ...queue.ids]));
  const { rows } = loadFinishedIndex(await tx.get(tx.keys.finished), tx.place);
  // what the server has taken stays in its list until the next download, and must not look open again
  const known = new Set([...activeIds, ...queue.ids, ...rows.map(({ id }) => id)]);
  const views: Record<string, ExecutionProgress> = {};
  await readable(
    requestedIds
      .filter((id) => known.has(id))
      .map(async (id) => {
        const head = await (await tx.forExecution(id)).findHead();
        if (head) views[id] = progressOf(head);
      }),
  );
  return { finishedRows: await pendingFinished(tx), views };
}

async function rebuildActiveIndex(tx: StoreTransaction, candidates: readonly string[]): Promise<string[]> {
  let index = readActiveIndex(null, tx.place);
  for (const id of new Set(candidates)) {
    const own = await tx.forExecution(id);
    const head = (await own.get(own.keys.head)) as HeadRecord | null;
    const isActive = head !== null && (head.started || head.state !== 'EM_PREENCHIMENTO_LOCAL');
    if (index && isActive) index = withId(index, id);
  }
  if (index) tx.put(tx.keys.active, index);
  return index?.ids ?? [];
}

/** Conflicts outside the queue: they stay until the worker has seen them. */
export async function listRetainedConflicts(tx: StoreTransaction): Promise<ListedExecution[]> {
  const rows = (await activeOutsideQueue(tx)).map(({ own, head }) =>
    head ? retainedRow(own, head).catch(() => damagedRow(own)) : damagedRow(own),
  );
  return (await Promise.all(rows)).filter((row) => row !== null);
}

/** Null for one that can go on. */
async function retainedRow(tx: StoreTransaction, head: HeadRecord): Promise<ListedExecution | null> {
  const receipt = await discardingReceipt(tx, head);
  const shown = await shownExecution(tx, head);
  // the worker's list shows none that contradicts the day's download
  const conflict = shown.workItem?.conflict;
  if (head.state !== 'CONFLITO' && !receipt && !conflict) return null;
  const conflictCode = receipt ? endingToldBy(receipt) : (head.error ?? conflict);
  return { id: tx.place.executionId, state: 'CONFLITO', conflictCode, ...shown };
}

/** Null unless the server has thrown away what it was sent. */
async function discardingReceipt(tx: StoreTransaction, head: HeadRecord): Promise<DbFirstReceipt | null> {
  if (head.version !== 2 || head.state !== 'PROCESSADA_SERVIDOR') return null;
  const receipt = (await tx.get(tx.keys.dbReceipt)) as DbFirstReceipt | null;
  return isThrownAway(receipt) ? receipt : null;
}

const endingToldBy = ({ disposition, execution_status }: DbFirstReceipt) =>
  endingCode(disposition === 'DISCARDED_DELETED' ? 'DELETED' : execution_status);

interface ActiveExecution {
  own: StoreTransaction;
  /** Null for one with a damaged record: nobody can tell how far it has come. */
  head: HeadRecord | null;
}

async function activeOutsideQueue(tx: StoreTransaction): Promise<ActiveExecution[]> {
  const queued = new Set((await tx.queue()).ids);
  const ids = readActiveIndex(await tx.get(tx.keys.active), tx.place)?.ids ?? [];
  const found = await Promise.all(
    ids
      .filter((id) => !queued.has(id))
      .map(async (id) => {
        const own = await tx.forExecution(id);
        return own.findHead().then(
          (head) => (head ? [{ own, head }] : []),
          () => [{ own, head: null }],
        );
      }),
  );
  return found.flat();
}

/** How many executions still need the server or the worker: all that the send queue shows, and what was only begun. */
export async function countPendingWork(tx: StoreTransaction): Promise<number> {
  const pending = new Set(loadQueue(await tx.get(tx.keys.cleanupQueue), tx.place).ids);
  for (const id of (await tx.queue()).ids) pending.add(id);
  for (const { own } of await pendingOutsideQueue(tx)) pending.add(own.place.executionId);
  return pending.size;
}

/**
 * Of these, the ones that can't be sent: the server refuses them or has ended them without this phone, or a record of
 * theirs is damaged. Those behind the next in the queue wait with it, unless it is damaged.
 */
export async function countRefusedWork(tx: StoreTransaction): Promise<number> {
  // whoever may no longer fill executions can't send any either
  if (!mayFillExecutions(tx.unlock.permissions)) return countPendingWork(tx);
  const others = (await pendingOutsideQueue(tx)).filter(
    ({ head }) => isStuck(head) || (head && isAcceptedByServer(head)),
  );
  return others.length + (await countHeldUp(tx));
}

async function countHeldUp(tx: StoreTransaction): Promise<number> {
  const { ids } = await tx.queue();
  for (const [damaged, id] of ids.entries()) {
    const own = await tx.forExecution(id);
    if (!(await isDamaged(own))) return isStuck(await own.findHead()) ? ids.length : damaged;
  }
  return ids.length;
}

const isStuck = (head: HeadRecord | null) =>
  head === null || head.state === 'CONFLITO' || head.refused !== undefined;

async function pendingOutsideQueue(tx: StoreTransaction): Promise<ActiveExecution[]> {
  const found = await Promise.all(
    (await activeOutsideQueue(tx)).map(async ({ own, head }) => {
      const isWaiting = head && (await isPending(own, head).catch(() => null));
      if (isWaiting === null) return [{ own, head: null }];
      return isWaiting ? [{ own, head }] : [];
    }),
  );
  return found.flat();
}

async function isPending(tx: StoreTransaction, head: HeadRecord): Promise<boolean> {
  if (isAcceptedByServer(head)) return (await discardingReceipt(tx, head)) !== null;
  if (head.state !== 'EM_PREENCHIMENTO_LOCAL') return true;
  return !(await isUntouched(tx, head)) && !(await isDraftCurrent(tx, head));
}
