/**
 * The browser database behind the evidence store: how it is opened, shared with other tabs, and written so that
 * a change is there as a whole or not at all.
 */
import { type DBSchema, type IDBPDatabase, type IDBPTransaction, openDB } from 'idb';
import type { EvidenceQueueItem } from './evidenceRecords';

const STORES = ['evidenceQueue', 'evidenceOriginals', 'evidencePreviews'] as const;
type StoreName = (typeof STORES)[number];

/** A piece of evidence has the same key in all three. */
interface EvidenceSchema extends DBSchema {
  evidenceQueue: { key: string; value: EvidenceQueueItem };
  evidenceOriginals: { key: string; value: { key: string; blob: Blob; name: string; mime: string } };
  evidencePreviews: { key: string; value: { key: string; blob: Blob } };
}

type Connection = Promise<IDBPDatabase<EvidenceSchema>>;

let connection: Connection | null = null;

function forgetConnection(): void {
  connection = null;
}

export function openEvidenceDatabase(): Connection {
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

type WritingTransaction = IDBPTransaction<EvidenceSchema, StoreName[], 'readwrite'>;

/** Ends when everything that `step` writes is stored. When any of it fails, nothing is. */
export async function writeEvidenceStores(
  step: (transaction: WritingTransaction) => Promise<void>,
): Promise<void> {
  try {
    await writeTogether(step);
  } catch (failure) {
    if (!isStorageFailure(failure)) throw failure;
    throw new Error('Falha ao guardar evidência no dispositivo.', { cause: failure });
  }
}

async function writeTogether(step: (transaction: WritingTransaction) => Promise<void>): Promise<void> {
  const database = await openEvidenceDatabase();
  // strict: stored even when the battery dies in the next moment
  const transaction = database.transaction([...STORES], 'readwrite', { durability: 'strict' });
  const writing = step(transaction).catch((failure) => {
    abortIfRunning(transaction);
    throw failure;
  });
  const outcomes = await Promise.allSettled([writing, transaction.done]);
  // the first is the step's own, which says more than that of the transaction it has ended
  const failed = outcomes.find((outcome) => outcome.status === 'rejected');
  if (failed) throw failed.reason;
}

function abortIfRunning(transaction: WritingTransaction): void {
  try {
    transaction.abort();
  } catch {
    // a failed request has ended it already
  }
}

/**
 * A full or broken disk: browsers have many names for it, and words that help nobody. The two others mean that the
 * evidence is queued already, and that it is none.
 */
function isStorageFailure(failure: unknown): boolean {
  return failure instanceof DOMException && !['ConstraintError', 'DataCloneError'].includes(failure.name);
}
