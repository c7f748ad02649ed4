/** The IndexedDB database of the evidence store: opens it, shares it with other tabs, and makes each change atomic. */
import { type DBSchema, type IDBPDatabase, type IDBPTransaction, openDB } from 'idb';
import type { EvidenceQueueItem } from './evidenceRecords';
import type { EvidenceRemoval } from './removalRecords';

const STORES = ['evidenceQueue', 'evidenceOriginals', 'evidencePreviews'] as const;
type StoreName = (typeof STORES)[number];

/** Private windows of Safari can store bytes, but no `Blob`. */
export type StoredFile = { blob: Blob } | { bytes: ArrayBuffer };

/** Evidence has the same key in all three stores. A removal is stored only in `evidenceQueue`. */
interface EvidenceSchema extends DBSchema {
  evidenceQueue: { key: string; value: EvidenceQueueItem | EvidenceRemoval };
  evidenceOriginals: { key: string; value: { key: string; name: string; mime: string } & StoredFile };
  evidencePreviews: { key: string; value: { key: string } & StoredFile };
}

type Connection = Promise<IDBPDatabase<EvidenceSchema>>;

let connection: Connection | null = null;

function forgetDatabaseConnection(): void {
  connection = null;
}

function openEvidenceDatabase(): Connection {
  if (!connection) {
    connection = connectToEvidenceDatabase();
    connection.catch(forgetDatabaseConnection);
  }
  return connection;
}

function connectToEvidenceDatabase(): Connection {
  return new Promise((resolve, reject) => {
    openDB<EvidenceSchema>('tovalin-evidence-v1', 1, {
      upgrade(database) {
        for (const store of STORES) database.createObjectStore(store, { keyPath: 'key' });
      },
      blocked() {
        reject(new Error('Feche outras abas para preparar o armazenamento de evidências.'));
      },
      /** Another tab wants to change or delete the database, and waits until this connection is closed. */
      blocking(_version, _wantedVersion, event) {
        forgetDatabaseConnection();
        (event.target as IDBDatabase).close();
      },
      terminated: forgetDatabaseConnection,
    }).then(resolve, reject);
  });
}

type Mode = 'readonly' | 'readwrite';
export type Stores<Access extends Mode> = IDBPTransaction<EvidenceSchema, StoreName[], Access>;

const runningTransactions = new Set<Stores<Mode>>();
let isPageHidden = false;

/**
 * Call once. Browsers freeze a page that is left, with its running transactions, and the next page would wait for these
 * for ever.
 */
export function abortTransactionsOnPageHide(): void {
  window.addEventListener('pagehide', () => {
    isPageHidden = true;
    for (const stores of runningTransactions) abortTransactionIfRunning(stores);
  });
  window.addEventListener('pageshow', () => {
    isPageHidden = false;
  });
}

export function readEvidenceStores<Result>(
  step: (stores: Stores<'readonly'>) => Promise<Result>,
): Promise<Result> {
  return runEvidenceTransaction('readonly', step);
}

/** Thrown if the disk is full or broken, or can't store the value. */
export class StorageFailure extends Error {}

/** Resolves when everything that `step` writes is stored. If one write fails, nothing is stored. */
export async function writeEvidenceStores(
  step: (stores: Stores<'readwrite'>) => Promise<void>,
): Promise<void> {
  try {
    await runEvidenceTransaction('readwrite', step);
  } catch (failure) {
    if (!isStorageFailure(failure)) throw failure;
    throw new StorageFailure('Falha ao guardar evidência no dispositivo.', { cause: failure });
  }
}

async function runEvidenceTransaction<Access extends Mode, Result>(
  mode: Access,
  step: (stores: Stores<Access>) => Promise<Result>,
): Promise<Result> {
  const database = await openEvidenceDatabase();
  if (isPageHidden) throw new DOMException('The page was left.', 'AbortError');
  // strict: the data survives a power failure right afterwards
  const stores = database.transaction([...STORES], mode, { durability: 'strict' });
  runningTransactions.add(stores);
  const working = step(stores).catch((failure) => {
    abortTransactionIfRunning(stores);
    throw failure;
  });
  const [outcome, end] = await Promise.allSettled([working, stores.done]);
  runningTransactions.delete(stores);
  // the error of `step` says more than that of the aborted transaction
  if (outcome.status === 'rejected') throw outcome.reason;
  if (end.status === 'rejected') throw end.reason;
  return outcome.value;
}

function abortTransactionIfRunning(stores: Stores<Mode>): void {
  try {
    stores.abort();
  } catch {
    // a failed request has already aborted the transaction
  }
}

/**
 * Browsers use many names for disk errors. Two names mean something else: ConstraintError that the evidence is already
 * queued, DataCloneError that the value can't be stored.
 */
function isStorageFailure(failure: unknown): boolean {
  return failure instanceof DOMException && !['ConstraintError', 'DataCloneError'].includes(failure.name);
}
