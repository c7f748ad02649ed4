/**
 * The worker's open executions as this phone last received them. Written by the download only; lists read from here
 * when there is no connection. What the worker filled in lies elsewhere: nothing here can lose any of it.
 */
import { isAcceptedByServer } from '../../form/localFirstState';
import { digestCanonicalJson } from '../../text/data/canonicalJson';
import { throwCoded } from '../../text/data/codedErrors';
import { isSha256Hex } from '../../text/data/digests';
import { isUuid } from '../../text/data/identifiers';
import { assertConsultationGrant, bindingFromGrant } from '../localFirst/binding';
import { isExecutionEndedCode } from '../localFirst/records/errorCodes';
import { loadDiscardIndex, loadFinishedIndex, readActiveIndex } from '../localFirst/records/scopeIndexes';
import { requestRedownload } from '../localFirst/store/preparing/preparation';
import { StoreTransaction } from '../localFirst/store/transaction';
import type { OfflinePeriod, VaultAccess } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { CheckedPage } from './pageCheck';
import {
  isSameIndex,
  loadWorkIndex,
  readWorkItem,
  type WorkIndex,
  type WorkIndexRow,
  type WorkItem,
  withinLimit,
  withoutRows,
  withRows,
} from './workRecords';

/** Stands for the whole package where the vault asks for an execution. */
const PACKAGE_SCOPE = '00000000-0000-4000-8000-000000000000';

export interface IndexedPage {
  complete: boolean;
  /** Rows that the phone holds now. */
  count: number;
  changed: boolean;
  /** How many of the package's executions wait for another try at their preparation. */
  preparationFailures: number;
}

export class WorkPackageStore {
  constructor(private readonly period: (identity: OfflineIdentity) => OfflinePeriod) {}

  discardedIds(identity: OfflineIdentity): Promise<string[]> {
    return this.run(identity, 'local', readDiscardedIds);
  }

  /**
   * What the server is told that the phone holds. Naming a version that it never gave makes it send the execution
   * again. That gives a preparation that failed another try; and what lies here as sent or as lost, while the server has
   * it open, is the worker's again. Former versions also gave up damaged copies that nobody had begun.
   */
  known(identity: OfflineIdentity, retryFailed = true): Promise<{ id: string; version: string }[]> {
    return this.run(identity, 'local', async (tx) => {
      const [{ rows }, touched] = await Promise.all([readIndex(tx), readTouchedIds(tx)]);
      return Promise.all(
        rows.map(async ({ id, version, conflict, retry_preparation }) => {
          const isLost = touched.has(id)
            ? await isSentOrLost(tx, id)
            : conflict === 'WORK_PACKAGE_LOCAL_CONFLICT';
          const isWanted = isLost || (retryFailed && retry_preparation);
          return { id, version: isWanted ? withOtherFirstDigit(version) : version };
        }),
      );
    });
  }

  readIndexRevision(identity: OfflineIdentity): Promise<string> {
    return this.run(identity, 'local', async (tx) => digestCanonicalJson(await readIndex(tx)));
  }

  read(identity: OfflineIdentity) {
    return this.run(identity, 'local', async (tx) => {
      const index = await readIndex(tx);
      const items = await Promise.all(
        index.rows.map(async ({ id, conflict }) => {
          const item = await readListedItem(tx, id);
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

  /** The ids of executions whose conflict is one of these. */
  listConflictIds(identity: OfflineIdentity, codes: readonly string[]): Promise<string[]> {
    return this.run(identity, 'local', async (tx) => {
      const { rows } = await readIndex(tx);
      return rows.filter(({ conflict }) => conflict !== null && codes.includes(conflict)).map(({ id }) => id);
    });
  }

  /** Nothing is stored of an execution that the worker has discarded. */
  writeItem(identity: OfflineIdentity, item: WorkItem): Promise<void> {
    return this.run(identity, 'confirmed', async (tx) => {
      if (!isUuid(item.id) || !isSha256Hex(item.entry_version) || !readWorkItem(item, tx.binding, item.id)) {
        throwCoded('WORK_PACKAGE_LOCAL_ITEM_INVALID');
      }
      const own = await tx.forExecution(item.id);
      if ((await own.get(own.keys.discard)) === null) await own.put(own.keys.workItem, item);
    });
  }

  /** Brings the index in step with a page whose items are stored; `retired` are removed ones that left nothing behind. */
  indexPage(
    identity: OfflineIdentity,
    page: CheckedPage,
    items: readonly WorkItem[],
    {
      allowComplete = true,
      retired = new Set<string>(),
    }: { allowComplete?: boolean; retired?: ReadonlySet<string> } = {},
  ): Promise<IndexedPage> {
    return this.run(identity, 'confirmed', async (tx) => {
      const stored = await readIndex(tx);
      const discarded = new Set(await readDiscardedIds(tx));
      const kept = items.filter(({ id }) => !discarded.has(id));
      const written = await Promise.all(kept.map(({ id, entry_version }) => readItem(tx, id, entry_version)));
      if (written.includes(null)) throwCoded('WORK_PACKAGE_LOCAL_ITEM_INVALID');
      const { manifest } = page;
      const index = withRows(withoutRows(stored, discarded), kept.map(rowOf));
      // its own finish may have ended what waits to be sent: the response to that tells
      const queue = await tx.queue();
      const removed = manifest.removed.filter((id) => !queue.ids.includes(id));
      const fitting = withinLimit(
        withRemovals(index, removed, retired),
        new Set(manifest.entries.map(({ id }) => id)),
      );
      if (!fitting) throwCoded('WORK_PACKAGE_LOCAL_INDEX_FULL');

      const { notification_view: _, ...head } = fitting;
      const complete = allowComplete && page.next === null && holdsAll(fitting, page, discarded);
      const next: WorkIndex = {
        ...head,
        manifest_hash: manifest.hash,
        complete,
        ...(complete &&
          manifest.notification_view !== undefined && { notification_view: manifest.notification_view }),
      };
      const changed = !isSameIndex(stored, next);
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

  /** After the server has ended an execution: gone when nothing of it was left, else kept to be seen, with the reason. */
  noteEnding(
    identity: OfflineIdentity,
    id: string,
    { retired, conflict }: { retired: boolean; conflict: string },
  ) {
    return this.run(identity, 'local', async (tx) => {
      const stored = await readIndex(tx);
      const row = stored.rows.find((candidate) => candidate.id === id);
      if (!row) return { changed: false, retired };
      const next = retired ? withoutRows(stored, new Set([id])) : withRows(stored, [{ ...row, conflict }]);
      const own = await tx.forExecution(id);
      const item = retired ? null : await readItem(tx, id);
      if (item) await own.put(own.keys.workItem, { ...item, conflict, operational: 'RECEIVED_ONLY' });
      const changed = !isSameIndex(stored, next);
      if (changed) await tx.put(tx.keys.workIndex, next);
      return { changed, retired };
    });
  }

  removeDiscardedExecution(identity: OfflineIdentity, id: string): Promise<{ changed: boolean }> {
    return this.run(identity, 'local', async (tx) => {
      const stored = await readIndex(tx);
      const changed = stored.rows.some((row) => row.id === id);
      if (changed) await tx.put(tx.keys.workIndex, withoutRows(stored, new Set([id])));
      const own = await tx.forExecution(id);
      await own.remove(own.keys.workItem);
      return { changed };
    });
  }

  private run<Result>(
    identity: OfflineIdentity,
    access: VaultAccess,
    work: (tx: StoreTransaction) => Promise<Result>,
  ): Promise<Result> {
    return this.period(identity).transaction(access, async (vault, unlock) => {
      const place = bindingFromGrant(identity, unlock, PACKAGE_SCOPE);
      assertConsultationGrant({ ...identity, ...place }, unlock);
      return work(await StoreTransaction.open(vault, unlock, place));
    });
  }
}

const readIndex = async (tx: StoreTransaction) => loadWorkIndex(await tx.get(tx.keys.workIndex), tx.binding);

const readDiscardedIds = async (tx: StoreTransaction) =>
  loadDiscardIndex(await tx.get(tx.keys.discardIndex), tx.binding).ids;

/** Those that the worker has finished here, or at least begun. */
async function readTouchedIds(tx: StoreTransaction): Promise<Set<string>> {
  const [finished, active] = await Promise.all([tx.get(tx.keys.finished), tx.get(tx.keys.active)]);
  const { rows } = loadFinishedIndex(finished, tx.binding);
  return new Set([...rows.map(({ id }) => id), ...(readActiveIndex(active, tx.binding)?.ids ?? [])]);
}

const rowOf = ({ id, entry_version, conflict, preparation_failed }: WorkItem): WorkIndexRow => ({
  id,
  version: entry_version,
  conflict,
  ...(preparation_failed && { retry_preparation: true }),
});

async function readItem(tx: StoreTransaction, id: string, version?: string): Promise<WorkItem | null> {
  const own = await tx.forExecution(id);
  return readWorkItem(await own.get(own.keys.workItem), tx.binding, id, version);
}

/**
 * While a page is being stored, and after one that was cut, items are ahead of the index: some are there in a newer
 * version, some have just been removed. The worker's list must stay readable all the same.
 */
async function readListedItem(tx: StoreTransaction, id: string): Promise<WorkItem | null> {
  const own = await tx.forExecution(id);
  const stored = await own.get(own.keys.workItem);
  const item = readWorkItem(stored, tx.binding, id);
  // a damaged one hides no other
  if (stored !== null && !item) await requestRedownload(own);
  return item;
}

async function isSentOrLost(tx: StoreTransaction, id: string): Promise<boolean> {
  const head = await (await tx.forExecution(id)).findReadableHead();
  if (!head || isAcceptedByServer(head)) return head !== null;
  // what was begun for another target or form stays so, however often the server sends it
  const isLasting = isExecutionEndedCode(head.error) || head.error === 'WORK_PACKAGE_LOCAL_CONFLICT';
  return head.state === 'CONFLITO' && head.package_id === null && !isLasting;
}

const withOtherFirstDigit = (version: string) => (version.startsWith('0') ? '1' : '0') + version.slice(1);

function withRemovals(index: WorkIndex, removed: readonly string[], retired: ReadonlySet<string>): WorkIndex {
  const gone = new Set(removed.filter((id) => retired.has(id)));
  const lost = new Set(removed.filter((id) => !retired.has(id)));
  const kept = withoutRows(index, gone);
  return {
    ...kept,
    rows: kept.rows.map((row) =>
      lost.has(row.id) && !isExecutionEndedCode(row.conflict)
        ? { ...row, conflict: 'WORK_PACKAGE_ASSIGNMENT_REMOVED' }
        : row,
    ),
  };
}

function holdsAll({ rows }: WorkIndex, { manifest }: CheckedPage, discarded: ReadonlySet<string>): boolean {
  const held = new Map(rows.filter((row) => !row.retry_preparation).map((row) => [row.id, row.version]));
  return manifest.entries.every(({ id, version }) => discarded.has(id) || held.get(id) === version);
}
