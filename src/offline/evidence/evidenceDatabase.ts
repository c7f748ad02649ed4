/**
 * The browser database behind the evidence store: how it is opened, shared with other tabs, and written so that
 * a change is there as a whole or not at all.
 */
import { type DBSchema, type IDBPDatabase, type IDBPTransaction, openDB } from 'idb';
import type { EvidenceQueueItem } from './evidenceRecords';
import type { EvidenceRemoval } from './removalRecords';

const STORES = ['evidenceQueue', 'evidenceOriginals', 'evidencePreviews'] as const;
type StoreName = (typeof STORES)[number];

/** Private windows of Safari take bytes, and no `Blob`. */
export type StoredFile = { blob: Blob } | { bytes: ArrayBuffer };

/** A piece of evidence has the same key in all three. A removal stands in the queue alone. */
interface EvidenceSchema extends DBSchema {
  evidenceQueue: { key: string; value: EvidenceQueueItem | EvidenceRemoval };
  evidenceOriginals: { key: string; value: { key: string; name: string; mime: string } & StoredFile };
  evidencePreviews: { key: string; value: { key: string } & StoredFile };
}

type Connection = Promise<IDBPDatabase<EvidenceSchema>>;

let connection: Connection | null = null;

function forgetConnection(): void {
  connection = null;
}

function openEvidenceDatabase(): Connection {
  if (!connection) {
    connection = connect();
    connection.catch(forgetConnection);
  }
  return connection;
}

function connect(): Connection {
  return new Promise((resolve, reject) => {
    openDB<EvidenceSchema>('tovalin-evidence-v1', 1, {
      upgrade(database) {
        for (const store of STORES) database.createObjectStore(store, { keyPath: 'key' });
      },
      blocked() {
        reject(new Error('Feche outras abas para preparar o armazenamento de evidências.'));
      },
      /** Another tab wants to change or delete the database, and waits until this one lets go. */
      blocking(_version, _wantedVersion, event) {
        forgetConnection();
        (event.target as IDBDatabase).close();
      },
      terminated: forgetConnection,
    }).then(resolve, reject);
  });
}

type Mode = 'readonly' | 'readwrite';
export type Stores<Access extends Mode> = IDBPTransaction<EvidenceSchema, StoreName[], Access>;

const underWay = new Set<Stores<Mode>>();
let isPageLeft = false;

/**
 * To be called once. Browsers freeze a page that is left, for the way back, and with it what it was reading or writing:
 * the next page would wait for that for ever.
 */
export function letGoWithPage(): void {
  window.addEventListener('pagehide', () => {
    isPageLeft = true;
    for (const stores of underWay) abortIfRunning(stores);
  });
  window.addEventListener('pageshow', () => {
    isPageLeft = false;
  });
}

export function readEvidenceStores<Result>(
  step: (stores: Stores<'readonly'>) => Promise<Result>,
): Promise<Result> {
  return inOneStep('readonly', step);
}

/** The disk is full or broken, or doesn't take what it was given. */
export class StorageFailure extends Error {}

/** Ends when everything that `step` writes is stored. When any of it fails, nothing is. */
export async function writeEvidenceStores(
  step: (stores: Stores<'readwrite'>) => Promise<void>,
): Promise<void> {
  try {
    await inOneStep('readwrite', step);
  } catch (failure) {
    if (!isStorageFailure(failure)) throw failure;
    throw new StorageFailure('Falha ao guardar evidência no dispositivo.', { cause: failure });
  }
}

async function inOneStep<Access extends Mode, Result>(
  mode: Access,
  step: (stores: Stores<Access>) => Promise<Result>,
): Promise<Result> {
  const database = await openEvidenceDatabase();
  if (isPageLeft) throw new DOMException('The page was left.', 'AbortError');
  // strict: stored even when the battery dies in the next moment
  const stores = database.transaction([...STORES], mode, { durability: 'strict' });
  underWay.add(stores);
  const working = step(stores).catch((failure) => {
    abortIfRunning(stores);
    throw failure;
  });
  const [outcome, end] = await Promise.allSettled([working, stores.done]);
  underWay.delete(stores);
  // the first is the step's own, which says more than that of the transaction it has ended
  if (outcome.status === 'rejected') throw outcome.reason;
  if (end.status === 'rejected') throw end.reason;
  return outcome.value;
}

function abortIfRunning(stores: Stores<Mode>): void {
  try {
    stores.abort();
  } catch {
    // a failed request has ended it already
  }
}

/**
 * Browsers have many names for a disk that fails. Two names mean something else: ConstraintError that the evidence is
 * queued already, DataCloneError that it is nothing that can be stored.
 */
function isStorageFailure(failure: unknown): boolean {
  return failure instanceof DOMException && !['ConstraintError', 'DataCloneError'].includes(failure.name);
}
