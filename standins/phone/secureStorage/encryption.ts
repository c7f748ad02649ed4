/**
 * Encrypts the phone's disk. The keys are created on the device and can't be exported, not even by this script. Each
 * user has another key in each Portal, so that one can't decrypt the data of another.
 */
import type { DeviceStorage, ScopeKey } from './deviceStorage';
import { toUtf8 } from './encoding';

export interface EncryptedData {
  iv: Uint8Array<ArrayBuffer>;
  data: ArrayBuffer;
}

/** `place` is where the data is stored: copied to any other place, it can't be decrypted. */
export async function encrypt(
  key: CryptoKey,
  bytes: BufferSource,
  place: IDBValidKey,
): Promise<EncryptedData> {
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const additionalData = toUtf8(JSON.stringify(place));
  return { iv, data: await crypto.subtle.encrypt({ name: 'AES-GCM', iv, additionalData }, key, bytes) };
}

export function decrypt(
  key: CryptoKey,
  { iv, data }: EncryptedData,
  place: IDBValidKey,
): Promise<ArrayBuffer> {
  const additionalData = toUtf8(JSON.stringify(place));
  return crypto.subtle.decrypt({ name: 'AES-GCM', iv, additionalData }, key, data);
}

export class DeviceKeys {
  private readonly loaded = new Map<string, Promise<CryptoKey | CryptoKeyPair>>();

  constructor(private readonly storage: DeviceStorage) {}

  /** The phone's only key pair. The server identifies the phone by its public key. */
  getSigningKeys(): Promise<CryptoKeyPair> {
    return this.loadOnce('signing', () =>
      crypto.subtle.generateKey({ name: 'ECDSA', namedCurve: 'P-256' }, false, ['sign', 'verify']),
    );
  }

  /** Without a scope, returns the key for data that doesn't belong to a user yet. */
  getEncryptionKey(scope?: ScopeKey): Promise<CryptoKey> {
    return this.loadOnce(JSON.stringify(scope ?? 'device'), () =>
      crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, ['encrypt', 'decrypt']),
    );
  }

  private loadOnce<Key extends CryptoKey | CryptoKeyPair>(
    name: string,
    make: () => Promise<Key>,
  ): Promise<Key> {
    let loading = this.loaded.get(name);
    if (!loading) {
      loading = this.loadOrCreate(name, make);
      loading.catch(() => this.loaded.delete(name));
      this.loaded.set(name, loading);
    }
    return loading as Promise<Key>;
  }

  private async loadOrCreate(name: string, make: () => Promise<CryptoKey | CryptoKeyPair>) {
    const kept = await (await this.storage.database).get('keys', name);
    if (kept) return kept;
    const made = await make();
    await this.storage.write(['keys'], (transaction) => transaction.objectStore('keys').add(made, name));
    return made;
  }
}
