/**
 * The worker's open executions as last downloaded, for lists without a connection. Only changed by the download, and
 * when an execution has ended or was discarded. What the worker enters is stored elsewhere, so it can't be lost here.
 */
import { isAcceptedByServer } from '../../form/localFirstState';
import { digestCanonicalJson } from '../../text/data/canonicalJson';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { assertConsultationGrant, bindingFromGrant } from '../localFirst/binding';
import { isExecutionEndedErrorCode } from '../localFirst/records/errorCodes';
import { loadFinishedIndex, parseDiscardedIndex, readActiveIndex } from '../localFirst/records/scopeIndexes';
import { requestExecutionRedownload } from '../localFirst/store/preparing/preparation';
import { StoreTransaction } from '../localFirst/store/transaction';
import type { VaultAccess, VaultSession } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { ValidatedPage } from './pageValidation';
import {
  isSameWorkIndex,
  parseWorkIndex,
  parseWorkItem,
  removeWorkIndexRows,
  trimWorkIndexToLimit,
  updateWorkIndexRows,
  type WorkIndex,
  type WorkIndexRow,
  type WorkItem,
} from './workPackageRecords';

/** Placeholder id, as the vault expects an execution even for records of the whole work package. */
const PACKAGE_SCOPE = '00000000-0000-4000-8000-000000000000';

export interface IndexedPage {
  complete: boolean;
  /** Number of executions that the phone holds now. */
  count: number;
  changed: boolean;
  /** Number of executions whose preparation must be retried. */
  preparationFailures: number;
}

export class WorkPackageStore {
  constructor(private readonly vaultSession: (identity: OfflineIdentity) => VaultSession) {}

  discardedIds(identity: OfflineIdentity): Promise<string[]> {
    return this.runWorkPackageTransaction(identity, 'local', readDiscardedExecutionIds);
  }

  /**
   * Lists the executions that the phone has, so that the server sends only the others. A changed version makes the
   * server send an execution again: if its preparation failed, if the phone has it as sent or lost while it is still
   * open on the server, or if an older app version has dropped its damaged copy.
   */
  known(identity: OfflineIdentity, retryFailed = true): Promise<{ id: string; version: string }[]> {
    return this.runWorkPackageTransaction(identity, 'local', async (tx) => {
      const [{ rows }, begunOrFinished] = await Promise.all([
        readWorkIndex(tx),
        readBegunOrFinishedExecutionIds(tx),
      ]);
      return Promise.all(
        rows.map(async ({ id, version, conflict, retry_preparation }) => {
          const isLost = begunOrFinished.has(id)
            ? await isExecutionSentOrLost(tx, id)
            : conflict === 'WORK_PACKAGE_LOCAL_CONFLICT';
          const isWanted = isLost || (retryFailed && retry_preparation);
          return { id, version: isWanted ? changeVersionToRequestAgain(version) : version };
        }),
      );
    });
  }

  readIndexRevision(identity: OfflineIdentity): Promise<string> {
    return this.runWorkPackageTransaction(identity, 'local', async (tx) =>
      digestCanonicalJson(await readWorkIndex(tx)),
    );
  }

  read(identity: OfflineIdentity) {
    return this.runWorkPackageTransaction(identity, 'local', async (tx) => {
      const index = await readWorkIndex(tx);
      const items = await Promise.all(
        index.rows.map(async ({ id, conflict }) => {
          const item = await readWorkItemOrRequestAgain(tx, id);
          return item && { ...item, conflict: conflict ?? item.conflict };
        }),
      );
      return {
        items: items.filter((item) => item !== null),
        complete: index.complete,
        manifestHash: index.manifest_hash,
        ...(index.complete && { notification_view: index.notification_view }),
        indexRevision: await digestCanonicalJson(index),
      };
    });
  }

  readItem(identity: OfflineIdentity, id: string): Promise<WorkItem | null> {
    return this.runWorkPackageTransaction(identity, 'local', (tx) => readStoredWorkItem(tx, id));
  }

  listConflictIds(identity: OfflineIdentity, codes: readonly string[]): Promise<string[]> {
    return this.runWorkPackageTransaction(identity, 'local', async (tx) => {
      const { rows } = await readWorkIndex(tx);
      return rows.filter(({ conflict }) => conflict !== null && codes.includes(conflict)).map(({ id }) => id);
    });
  }

  /** Stores nothing if the worker has discarded the execution. */
  writeItem(identity: OfflineIdentity, item: WorkItem): Promise<void> {
    return this.runWorkPackageTransaction(identity, 'confirmed', async (tx) => {
      if (!isUuid(item.id) || !isSha256Hex(item.entry_version) || !parseWorkItem(item, tx.binding, item.id)) {
        throwCoded('WORK_PACKAGE_LOCAL_ITEM_INVALID');
      }
      const own = await tx.forExecution(item.id);
      if ((await own.get(own.keys.discard)) === null) await own.put(own.keys.workItem, item);
    });
  }

  /**
   * Updates the index after the items of a page were stored. `retired` are removed executions of which the phone has
   * nothing left.
   */
  indexPage(
    identity: OfflineIdentity,
    page: ValidatedPage,
    items: readonly WorkItem[],
    {
      allowComplete = true,
      retired = new Set<string>(),
    }: { allowComplete?: boolean; retired?: ReadonlySet<string> } = {},
  ): Promise<IndexedPage> {
    return this.runWorkPackageTransaction(identity, 'confirmed', async (tx) => {
      const stored = await readWorkIndex(tx);
      const written = await Promise.all(
        items.map(({ id, entry_version }) => readStoredWorkItem(tx, id, entry_version)),
      );
      const discarded = new Set(await readDiscardedExecutionIds(tx));
      // an item may be gone since the page was stored, for example as the worker has finished the execution
      const kept = items.filter(({ id }, index) => written[index] && !discarded.has(id));
      const { manifest } = page;
      const index = updateWorkIndexRows(removeWorkIndexRows(stored, discarded), kept.map(toWorkIndexRow));
      // keeps executions that wait to be sent: they may have left the server's list only because they are finished
      const queue = await tx.readExecutionQueue();
      const removed = manifest.removed.filter((id) => !queue.ids.includes(id));
      const fitting = trimWorkIndexToLimit(
        removeOrMarkUnassignedExecutions(index, removed, retired),
        new Set(manifest.entries.map(({ id }) => id)),
      );
      if (!fitting) throwCoded('WORK_PACKAGE_LOCAL_INDEX_FULL');

      const { notification_view: _, ...head } = fitting;
      const complete = allowComplete && page.next === null && areHeldExecutionsUpToDate(fitting, page);
      const next: WorkIndex = {
        ...head,
        manifest_hash: manifest.hash,
        complete,
        ...(complete &&
          manifest.notification_view !== undefined && { notification_view: manifest.notification_view }),
      };
      const changed = !isSameWorkIndex(stored, next);
      if (changed) await tx.put(tx.keys.workIndex, next);
      const waiting = new Set(next.rows.filter((row) => row.retry_preparation).map(({ id }) => id));
      return {
        complete,
        count: next.rows.length,
        changed,
        preparationFailures: manifest.entries.filter(({ id }) => waiting.has(id)).length,
      };
    });
  }

  /**
   * Records that the server has ended an execution. If the worker has begun the execution, it stays in the index, with
   * the reason.
   */
  recordExecutionEnd(
    identity: OfflineIdentity,
    id: string,
    { retired, conflict }: { retired: boolean; conflict: string },
  ) {
    return this.runWorkPackageTransaction(identity, 'local', async (tx) => {
      const stored = await readWorkIndex(tx);
      const row = stored.rows.find((candidate) => candidate.id === id);
      if (!row) return { changed: false, retired };
      const next = retired
        ? removeWorkIndexRows(stored, new Set([id]))
        : updateWorkIndexRows(stored, [{ ...row, conflict }]);
      const own = await tx.forExecution(id);
      const item = retired ? null : await readStoredWorkItem(tx, id);
      if (item) await own.put(own.keys.workItem, { ...item, conflict, operational: 'RECEIVED_ONLY' });
      const changed = !isSameWorkIndex(stored, next);
      if (changed) await tx.put(tx.keys.workIndex, next);
      return { changed, retired };
    });
  }

  removeDiscardedExecution(identity: OfflineIdentity, id: string): Promise<{ changed: boolean }> {
    return this.runWorkPackageTransaction(identity, 'local', async (tx) => {
      const stored = await readWorkIndex(tx);
      const changed = stored.rows.some((row) => row.id === id);
      if (changed) await tx.put(tx.keys.workIndex, removeWorkIndexRows(stored, new Set([id])));
      const own = await tx.forExecution(id);
      await own.remove(own.keys.workItem);
      return { changed };
    });
  }

  private runWorkPackageTransaction<Result>(
    identity: OfflineIdentity,
    access: VaultAccess,
    work: (tx: StoreTransaction) => Promise<Result>,
  ): Promise<Result> {
    return this.vaultSession(identity).transaction(access, async (vault, unlock) => {
      const binding = bindingFromGrant(identity, unlock, PACKAGE_SCOPE);
      assertConsultationGrant({ ...identity, ...binding }, unlock);
      return work(await StoreTransaction.createForBinding(vault, unlock, binding));
    });
  }
}

const readWorkIndex = async (tx: StoreTransaction) =>
  parseWorkIndex(await tx.get(tx.keys.workIndex), tx.binding);

const readDiscardedExecutionIds = async (tx: StoreTransaction) =>
  parseDiscardedIndex(await tx.get(tx.keys.discardIndex), tx.binding).ids;

async function readBegunOrFinishedExecutionIds(tx: StoreTransaction): Promise<Set<string>> {
  const [finished, active] = await Promise.all([tx.get(tx.keys.finished), tx.get(tx.keys.active)]);
  const { rows } = loadFinishedIndex(finished, tx.binding);
  return new Set([...rows.map(({ id }) => id), ...(readActiveIndex(active, tx.binding)?.ids ?? [])]);
}

const toWorkIndexRow = ({ id, entry_version, conflict, preparation_failed }: WorkItem): WorkIndexRow => ({
  id,
  version: entry_version,
  conflict,
  ...(preparation_failed && { retry_preparation: true }),
});

async function readStoredWorkItem(
  tx: StoreTransaction,
  id: string,
  version?: string,
): Promise<WorkItem | null> {
  const own = await tx.forExecution(id);
  return parseWorkItem(await own.get(own.keys.workItem), tx.binding, id, version);
}

/**
 * Reads an item in any version, as items may be newer than the index, or already removed, during a download or after an
 * interrupted one.
 */
async function readWorkItemOrRequestAgain(tx: StoreTransaction, id: string): Promise<WorkItem | null> {
  const own = await tx.forExecution(id);
  const stored = await own.get(own.keys.workItem);
  const item = parseWorkItem(stored, tx.binding, id);
  // goes on without a damaged item, which the server sends again
  if (stored !== null && !item) await requestExecutionRedownload(own);
  return item;
}

async function isExecutionSentOrLost(tx: StoreTransaction, id: string): Promise<boolean> {
  const head = await (await tx.forExecution(id)).findReadableExecutionHead();
  if (!head || isAcceptedByServer(head)) return head !== null;
  // an execution begun for another target or form stays in conflict, however often the server sends it
  const isLasting = isExecutionEndedErrorCode(head.error) || head.error === 'WORK_PACKAGE_LOCAL_CONFLICT';
  return head.state === 'CONFLITO' && head.package_id === null && !isLasting;
}

const changeVersionToRequestAgain = (version: string) =>
  (version.startsWith('0') ? '1' : '0') + version.slice(1);

function removeOrMarkUnassignedExecutions(
  index: WorkIndex,
  removed: readonly string[],
  retired: ReadonlySet<string>,
): WorkIndex {
  const gone = new Set(removed.filter((id) => retired.has(id)));
  const lost = new Set(removed.filter((id) => !retired.has(id)));
  const kept = removeWorkIndexRows(index, gone);
  return {
    ...kept,
    rows: kept.rows.map((row) =>
      lost.has(row.id) && !isExecutionEndedErrorCode(row.conflict)
        ? { ...row, conflict: 'WORK_PACKAGE_ASSIGNMENT_REMOVED' }
        : row,
    ),
  };
}

/**
 * Whether the phone has the current version of each listed execution that it holds. One that it doesn't hold was
 * finished or discarded since the server listed it, or the next download brings it again.
 */
function areHeldExecutionsUpToDate({ rows }: WorkIndex, { manifest }: ValidatedPage): boolean {
  const held = new Map(rows.map((row) => [row.id, row]));
  return manifest.entries.every(({ id, version }) => {
    const row = held.get(id);
    return !row || (row.version === version && !row.retry_preparation);
  });
}
