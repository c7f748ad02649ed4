/**
 * Where an open form lays down what no other store has yet: half a number, an answer that waits for the line. On a phone
 * it outlives the app, in a browser a reload. None of it is sent from here, nor waits to be: the form takes it up when
 * it is opened next.
 */
import { type IDBPDatabase, openDB } from 'idb';
import { isInAndroidApp, serverScopedKey } from '../boot/selectedServer';
import type { EvidenceContext } from '../client/apiClient';
import { KeyedTasks } from '../client/keyedTasks';
import { isRecord } from '../text/data/records';
import { assertVaultEntryLimits } from './localFirst/vaultEntries';
import { isPassingFault } from './runnerReadiness/unavailableReason';
import { VAULT_UNLOCKED_EVENT, withAuthorizedOfflineTransaction } from './vault/authorizedVault';
import type { OfflineIdentity } from './vault/offlineAvailability';
import { isOwnRecord, ownerOf } from './vault/transactions/offlineScope';

/** Of one person. */
export interface EntryMemory {
  read(executionId: string): Promise<unknown>;
  /** Null removes what was kept. Answers whether the entries are safe now, also when the app or the browser ends. */
  write(executionId: string, entries: object | null): Promise<boolean>;
}

/** Milliseconds. Executions also end without this device, which then never hears of them again. */
const LONGEST = 60 * 24 * 60 * 60_000;

export function entryMemoryOf(identity: OfflineIdentity | null, person: EvidenceContext | null): EntryMemory {
  if (identity) return vaultMemory(identity);
  return isInAndroidApp() ? databaseMemory(person) : tabMemory(person);
}

const INDEX = 'runner:1:entries';
const vaultKey = (executionId: string) => `${INDEX}:${executionId}`;

/** In milliseconds: until the phone's store may have recovered. */
const MOMENT = 1000;

/** What the vault has not taken yet. */
const waiting = new Map<string, object | null>();

export function vaultMemory(identity: OfflineIdentity): EntryMemory {
  const owner = ownerOf(identity);
  const waitingKey = (executionId: string) => JSON.stringify([owner, executionId]);

  const store = (executionId: string, entries: object | null) =>
    withAuthorizedOfflineTransaction(
      owner,
      async (vault) => {
        const index = await vault.get(INDEX);
        const known = isOwnRecord(index, owner) && isRecord(index.writtenAt) ? index.writtenAt : {};
        const writtenAt: Record<string, unknown> = { ...known, [executionId]: entries && Date.now() };
        for (const [id, time] of Object.entries(writtenAt)) {
          if (Number(time) > Date.now() - LONGEST) continue;
          delete writtenAt[id];
          await vault.put(vaultKey(id), null);
        }
        await vault.put(INDEX, { schemaVersion: 1, ...owner, writtenAt });
        if (!entries) return;
        const key = vaultKey(executionId);
        await vault.putJson(key, assertVaultEntryLimits(key, { schemaVersion: 1, ...owner, entries }));
      },
      'urgent',
    );

  async function write(executionId: string, entries: object | null): Promise<boolean> {
    const key = waitingKey(executionId);
    waiting.set(key, entries);
    const isNewest = () => waiting.has(key) && waiting.get(key) === entries;
    try {
      await store(executionId, entries);
      if (isNewest()) waiting.delete(key);
      return true;
    } catch (failure) {
      const writeAgain = () => void (isNewest() && write(executionId, entries));
      if (isPassingFault(failure)) setTimeout(writeAgain, MOMENT);
      else window.addEventListener(VAULT_UNLOCKED_EVENT, writeAgain, { once: true });
      return false;
    }
  }

  return {
    async read(executionId) {
      const key = waitingKey(executionId);
      if (waiting.has(key)) return waiting.get(key);
      const read = await withAuthorizedOfflineTransaction(
        owner,
        (vault) => vault.get(vaultKey(executionId)),
        'urgent',
      );
      return isOwnRecord(read, owner) ? read.entries : null;
    },
    write,
  };
}

const STORE = 'entries';
const turns = new KeyedTasks();

function inDatabase<Result>(work: (database: IDBPDatabase) => Promise<Result>): Promise<Result> {
  return turns.run(STORE, async () => {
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

/** For a phone whose server lets nobody work without a connection: it has no vault. */
function databaseMemory(person: EvidenceContext | null): EntryMemory {
  const keyOf = (executionId: string) =>
    JSON.stringify([person?.environment, person?.tenant, person?.user, executionId]);
  return {
    read: (executionId) =>
      inDatabase(async (database) => (await database.get(STORE, keyOf(executionId)))?.entries ?? null),
    write: (executionId, entries) =>
      inDatabase(async (database) => {
        const key = keyOf(executionId);
        if (entries) await database.put(STORE, { key, writtenAt: Date.now(), entries });
        else await database.delete(STORE, key);
        for (const kept of await database.getAll(STORE)) {
          if (kept.writtenAt < Date.now() - LONGEST) await database.delete(STORE, kept.key);
        }
        return true;
      }),
  };
}

/** Written at once: a page that is being left waits for nothing. */
function tabMemory(person: EvidenceContext | null): EntryMemory {
  const keyOf = (executionId: string) =>
    serverScopedKey(`tovalin-exec-entries-${executionId}-${person?.user}`);
  return {
    read: async (executionId) => JSON.parse(sessionStorage.getItem(keyOf(executionId)) ?? 'null'),
    async write(executionId, entries) {
      if (entries) sessionStorage.setItem(keyOf(executionId), JSON.stringify(entries));
      else sessionStorage.removeItem(keyOf(executionId));
      return false;
    },
  };
}
