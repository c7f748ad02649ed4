/**
 * The phone's disk. Each write is a transaction, which is stored completely or not at all. Once the app is killed,
 * nothing is written any more.
 */
import { type DBSchema, type IDBPTransaction, openDB, type StoreNames } from 'idb';
import type { NativeScope } from '../../../src/native/tovalinOffline';
import type { EncryptedData } from './encryption';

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
  grants: { key: ScopeKey; value: EncryptedData };
  entries: { key: [...ScopeKey, key: string]; value: EncryptedData };
  media: {
    key: [...ScopeKey, mediaId: string];
    value: {
      byteSize: number;
      pieces: { iv: EncryptedData['iv']; data: Blob }[];
      preview: EncryptedData | null;
    };
  };
  /** Photos of the camera. `custodian` is the user whose vault contains the photo's name. */
  originals: { key: string; value: { custodian: ScopeKey | null; photo: EncryptedData } };
}

type Store = StoreNames<DeviceSchema>;
export type WriteTransaction<Stores extends Store[]> = IDBPTransaction<DeviceSchema, Stores, 'readwrite'>;

/** All keys that begin with `prefix`. */
export const keysStartingWith = (prefix: IDBValidKey[]) => IDBKeyRange.bound(prefix, [...prefix, []]);

export class DeviceStorage {
  /** `life` is aborted when the app is killed. */
  constructor(private readonly life: AbortSignal) {}

  readonly database = openDB<DeviceSchema>('tovalin-phone', 1, {
    upgrade(database) {
      for (const store of ['keys', 'grants', 'entries', 'media', 'originals'] as const) {
        database.createObjectStore(store);
      }
    },
  });

  /** `cancel` rolls back a write that isn't complete. If the app is killed, the promise never settles. */
  async write<Stores extends [Store, ...Store[]]>(
    stores: Stores,
    change: (transaction: WriteTransaction<Stores>) => Promise<unknown>,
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
    transaction: WriteTransaction<Stores>,
    change: (transaction: WriteTransaction<Stores>) => Promise<unknown>,
  ) {
    const abort = () => {
      try {
        transaction.abort();
      } catch {
        // the transaction has already ended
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
