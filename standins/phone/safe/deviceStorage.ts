/**
 * The phone's disk. Each write is one transaction that lasts as a whole or not at all, and from the moment at
 * which the app is killed nothing more is written.
 */
import { type DBSchema, type IDBPTransaction, openDB, type StoreNames } from 'idb';
import type { NativeScope } from '../../../src/native/tovalinOffline';
import type { Sealed } from './sealing';

export type ScopeKey = [serverId: string, usuarioId: string, empresaId: string];

export const scopeKeyOf = ({ serverId, usuarioId, empresaId }: NativeScope): ScopeKey => [
  serverId,
  usuarioId,
  empresaId,
];

export const isSameScope = (one: ScopeKey, other: ScopeKey) =>
  one.every((part, index) => part === other[index]);

interface DeviceSchema extends DBSchema {
  keys: { key: string; value: CryptoKey | CryptoKeyPair };
  grants: { key: ScopeKey; value: Sealed };
  entries: { key: [...ScopeKey, key: string]; value: Sealed };
  media: {
    key: [...ScopeKey, mediaId: string];
    value: { byteSize: number; pieces: { iv: Sealed['iv']; data: Blob }[]; preview: Sealed | null };
  };
  /** What the camera took; `custodian` is the scope whose vault names it. */
  originals: { key: string; value: { custodian: ScopeKey | null; photo: Sealed } };
}

type Store = StoreNames<DeviceSchema>;
export type Writing<Stores extends Store[]> = IDBPTransaction<DeviceSchema, Stores, 'readwrite'>;

/** All keys that begin with `prefix`. */
export const beginningWith = (prefix: IDBValidKey[]) => IDBKeyRange.bound(prefix, [...prefix, []]);

export class DeviceStorage {
  /** `life` ends when the app is killed. */
  constructor(private readonly life: AbortSignal) {}

  readonly database = openDB<DeviceSchema>('tovalin-phone', 1, {
    upgrade(database) {
      for (const store of ['keys', 'grants', 'entries', 'media', 'originals'] as const) {
        database.createObjectStore(store);
      }
    },
  });

  /** `cancel` takes back what has not lasted yet. For a killed app a write never ends. */
  async write<Stores extends [Store, ...Store[]]>(
    stores: Stores,
    change: (transaction: Writing<Stores>) => Promise<unknown>,
    cancel?: AbortSignal,
  ): Promise<void> {
    const database = await this.database;
    const end = AbortSignal.any(cancel ? [this.life, cancel] : [this.life]);
    try {
      end.throwIfAborted();
      await this.writeUntil(end, database.transaction(stores, 'readwrite', { durability: 'strict' }), change);
    } catch (failure) {
      if (this.life.aborted) await new Promise(() => {});
      throw failure;
    }
  }

  private async writeUntil<Stores extends Store[]>(
    end: AbortSignal,
    transaction: Writing<Stores>,
    change: (transaction: Writing<Stores>) => Promise<unknown>,
  ) {
    const abort = () => {
      try {
        transaction.abort();
      } catch {
        // it has ended already
      }
    };
    end.addEventListener('abort', abort);
    try {
      await Promise.all([change(transaction), transaction.done]);
    } catch (failure) {
      abort();
      throw failure;
    } finally {
      end.removeEventListener('abort', abort);
    }
  }
}
