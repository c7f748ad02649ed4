/**
 * Keeps entries of an open form that no other store has taken yet: half a number, or an answer that waits for the
 * connection or the screen lock. On a phone they survive a restart of the app, in a browser a reload. They are never
 * sent from here, but restored when the form is opened again.
 *
 * As a phone's vault may be closed at any moment, all entries are stored outside it. They are encrypted with a public
 * key, and the private key is in the vault.
 */
import { type IDBPDatabase, openDB } from 'idb';
import { isInAndroidApp, serverScopedKey } from '../boot/selectedServer';
import type { EvidenceContext } from '../client/apiClient';
import { KeyedQueue } from '../client/keyedQueue';
import type { NativeScope } from '../native/tovalinOffline';
import { throwCoded } from '../text/data/codedErrors';
import { randomUuid } from '../text/data/identifiers';
import { isRecord } from '../text/data/records';
import { withAuthorizedOfflineTransaction } from './vault/authorizedVault';
import type { OfflineIdentity } from './vault/offlineAvailability';
import {
  createRecordDecryptionKey,
  decryptSealedRecord,
  encryptRecord,
  publicKeyOf,
} from './vault/sealedRecords';
import { isRecordOwnedBy, pickOwnerIds } from './vault/transactions/offlineScope';
import type { VaultTransaction } from './vault/transactions/vaultTransaction';

/**
 * Unsaved entries of one user. `place` is an execution's id, begins with that id and a slash, or is `late-news`
 * (`outbox/deferredVaultUpdates.ts`).
 */
export interface RecoveryStore {
  /**
   * Returns the entries that were stored before the form was opened, oldest first. Fails while the phone's vault is
   * closed.
   */
  read(place: string): Promise<unknown[]>;
  /**
   * Replaces what was written or read since the form was opened; entries that couldn't be read yet are kept. With null,
   * only removes. Returns whether the entries survive the end of the app or browser.
   */
  write(place: string, entries: object | null): Promise<boolean>;
  /** Call when the execution has ended. Removes all of its entries, even unreadable ones. */
  forget(executionId: string): Promise<void>;
}

/** Milliseconds after which entries are deleted, as this device may never learn that an execution has ended. */
const MAX_AGE = 60 * 24 * 60 * 60_000;

export function openRecoveryStore(
  identity: OfflineIdentity | null,
  person: EvidenceContext | null,
): RecoveryStore {
  if (identity) return createEncryptedRecoveryStore(identity);
  return isInAndroidApp() ? createDatabaseRecoveryStore(person) : createTabRecoveryStore(person);
}

const STORE = 'entries';
const queue = new KeyedQueue();

function withRecoveryDatabase<Result>(work: (database: IDBPDatabase) => Promise<Result>): Promise<Result> {
  return queue.runAfterPreviousTasks(STORE, async () => {
    const database = await openDB('tovalin-entries-v1', 1, {
      upgrade: (created) => void created.createObjectStore(STORE, { keyPath: 'key' }),
    });
    try {
      return await work(database);
    } finally {
      database.close();
    }
  });
}

async function removeExpiredEntries(database: IDBPDatabase): Promise<void> {
  const { store, done } = database.transaction(STORE, 'readwrite');
  // reads one entry at a time, as some contain photos
  for (let each = await store.openCursor(); each; each = await each.continue()) {
    if (each.value.writtenAt < Date.now() - MAX_AGE) await each.delete();
  }
  await done;
}

function createEncryptedRecoveryStore(identity: OfflineIdentity): RecoveryStore {
  const owner = pickOwnerIds(identity);
  const visit = randomUuid();
  /** Keys of the encrypted records that were read since the form was opened, by place. */
  const known = new Map<string, string[]>();

  return {
    async read(place) {
      const privateKey = await getOrCreateRecoveryPrivateKey(owner);
      const own = recoveryRecordKey(owner, place, visit);
      const [sealedRecords, opened] = await withRecoveryDatabase(async (database) => {
        // only once, as it reads all entries, and some are large
        if (known.size === 0) await removeExpiredEntries(database);
        const kept = await database.getAll(STORE, keyRangeWithPrefix(recoveryRecordKey(owner, place, '')));
        const earlier = kept.filter(({ key }) => key !== own);
        earlier.sort((one, other) => one.writtenAt - other.writtenAt);
        return [
          earlier,
          await Promise.allSettled(earlier.map(({ letter }) => decryptSealedRecord(privateKey, letter))),
        ];
      });
      // records that can't be read are kept
      const read = sealedRecords.filter((_, index) => opened[index]?.status === 'fulfilled');
      known.set(
        place,
        read.map(({ key }) => key),
      );
      return opened.flatMap((outcome) => (outcome.status === 'fulfilled' ? [outcome.value] : []));
    },

    write(place, entries) {
      const own = recoveryRecordKey(owner, place, visit);
      // listed before the write waits in the queue: records that are read meanwhile aren't part of `entries`, and must
      // be kept
      const replaced = [own, ...(known.get(place) ?? [])];
      return withRecoveryDatabase(async (database) => {
        const letter = entries && (await encryptRecord(await readPublicKey(owner, database), entries));
        const { store, done } = database.transaction(STORE, 'readwrite', { durability: 'strict' });
        for (const key of replaced) void store.delete(key);
        if (letter) void store.put({ key: own, writtenAt: Date.now(), letter });
        await done;
        return true;
      });
    },

    forget: (executionId) =>
      withRecoveryDatabase((database) =>
        database.delete(STORE, keyRangeWithPrefix(recoveryRecordKey(owner, executionId))),
      ),
  };
}

const recoveryRecordKey = ({ serverId, usuarioId, empresaId }: NativeScope, ...place: string[]) =>
  JSON.stringify([serverId, usuarioId, empresaId, ...place]);

/** Range of all keys that begin like `key`, up to the end of its last text. */
function keyRangeWithPrefix(key: string): IDBKeyRange {
  const beginning = key.replace(/"]$/, '');
  return IDBKeyRange.bound(beginning, `${beginning}\uffff`);
}

/** Fails if the vault was never open on this phone. */
async function readPublicKey(owner: NativeScope, database: IDBPDatabase): Promise<JsonWebKey> {
  const record = await database.get(STORE, recoveryRecordKey(owner));
  return record?.seal ?? throwCoded('OFFLINE_SCOPE_LOCKED');
}

const LETTER_KEY = 'runner:1:letterKey';

/**
 * Creates the key pair if necessary, so that entries can be encrypted while the vault is closed. Returns the private
 * key.
 */
export async function getOrCreateRecoveryPrivateKey(scope: NativeScope): Promise<JsonWebKey> {
  const owner = pickOwnerIds(scope);
  const letterKey = await withAuthorizedOfflineTransaction(
    owner,
    async (vault) => {
      const record = await vault.get(LETTER_KEY);
      if (isRecordOwnedBy(record, owner)) return record.letterKey as JsonWebKey;
      const created = await createRecordDecryptionKey();
      await vault.put(LETTER_KEY, { schemaVersion: 1, ...owner, letterKey: created });
      await moveEntriesOutOfVault(vault, owner, publicKeyOf(created));
      return created;
    },
    'urgent',
  );
  await withRecoveryDatabase((database) =>
    database.put(STORE, { key: recoveryRecordKey(owner), seal: publicKeyOf(letterKey) }),
  );
  return letterKey;
}

const FORMER_INDEX = 'runner:1:entries';

/** Former app versions stored the entries in the vault itself. */
async function moveEntriesOutOfVault(
  vault: VaultTransaction,
  owner: NativeScope,
  seal: JsonWebKey,
): Promise<void> {
  const index = await vault.get(FORMER_INDEX);
  const writtenAt = isRecordOwnedBy(index, owner) && isRecord(index.writtenAt) ? index.writtenAt : {};
  for (const [executionId, time] of Object.entries(writtenAt)) {
    const record = await vault.get(`${FORMER_INDEX}:${executionId}`);
    if (!isRecordOwnedBy(record, owner)) continue;
    const letter = await encryptRecord(seal, record.entries);
    const key = recoveryRecordKey(owner, executionId, 'former');
    await withRecoveryDatabase((database) => database.put(STORE, { key, writtenAt: time, letter }));
    await vault.put(`${FORMER_INDEX}:${executionId}`, null);
  }
}

/** For phones without a vault, as their server allows no work without a connection. */
function createDatabaseRecoveryStore(person: EvidenceContext | null): RecoveryStore {
  const keyIn = (place: string) => JSON.stringify([person?.environment, person?.tenant, person?.user, place]);
  const forget = (place: string) => withRecoveryDatabase((database) => database.delete(STORE, keyIn(place)));
  return {
    read: (place) =>
      withRecoveryDatabase(async (database) => {
        await removeExpiredEntries(database);
        const kept = await database.get(STORE, keyIn(place));
        return kept ? [kept.entries] : [];
      }),
    async write(place, entries) {
      const record = { key: keyIn(place), writtenAt: Date.now(), entries };
      if (entries) await withRecoveryDatabase((database) => database.put(STORE, record));
      else await forget(place);
      return true;
    },
    forget,
  };
}

/** Uses `sessionStorage`, which writes synchronously, as a page that is being closed doesn't wait. */
function createTabRecoveryStore(person: EvidenceContext | null): RecoveryStore {
  const keyIn = (place: string) => serverScopedKey(`tovalin-exec-entries-${place}-${person?.user}`);
  const forget = async (place: string) => sessionStorage.removeItem(keyIn(place));
  return {
    async read(place) {
      const text = sessionStorage.getItem(keyIn(place));
      return text ? [JSON.parse(text)] : [];
    },
    async write(place, entries) {
      if (entries) sessionStorage.setItem(keyIn(place), JSON.stringify(entries));
      else await forget(place);
      return false;
    },
    forget,
  };
}
