/**
 * Records that can be stored while the vault is closed. They are encrypted with a public key; the private key that
 * decrypts them is stored in the vault.
 */
const CURVE = { name: 'ECDH', namedCurve: 'P-256' };
const CIPHER = { name: 'AES-GCM', length: 256 };

export interface SealedRecord {
  /**
   * Public key made for this record alone. The record's encryption key is derived from it and the vault's private key.
   */
  sender: JsonWebKey;
  iv: Uint8Array<ArrayBuffer>;
  content: ArrayBuffer;
}

/** Returns the private key that decrypts the records. */
export async function createRecordDecryptionKey(): Promise<JsonWebKey> {
  const { privateKey } = await crypto.subtle.generateKey(CURVE, true, ['deriveKey']);
  return crypto.subtle.exportKey('jwk', privateKey);
}

export const publicKeyOf = ({ kty, crv, x, y }: JsonWebKey): JsonWebKey => ({ kty, crv, x, y });

async function deriveSharedKey(opening: CryptoKey, publicKey: JsonWebKey): Promise<CryptoKey> {
  const other = await crypto.subtle.importKey('jwk', publicKey, CURVE, false, []);
  return crypto.subtle.deriveKey({ name: CURVE.name, public: other }, opening, CIPHER, false, [
    'encrypt',
    'decrypt',
  ]);
}

export async function encryptRecord(publicKey: JsonWebKey, value: unknown): Promise<SealedRecord> {
  const sender = await crypto.subtle.generateKey(CURVE, false, ['deriveKey']);
  const key = await deriveSharedKey(sender.privateKey, publicKey);
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const bytes = new TextEncoder().encode(JSON.stringify(value));
  return {
    sender: await crypto.subtle.exportKey('jwk', sender.publicKey),
    iv,
    content: await crypto.subtle.encrypt({ name: CIPHER.name, iv }, key, bytes),
  };
}

export async function decryptSealedRecord(
  privateKey: JsonWebKey,
  { sender, iv, content }: SealedRecord,
): Promise<unknown> {
  const opening = await crypto.subtle.importKey('jwk', privateKey, CURVE, false, ['deriveKey']);
  const key = await deriveSharedKey(opening, sender);
  const bytes = await crypto.subtle.decrypt({ name: CIPHER.name, iv }, key, content);
  return JSON.parse(new TextDecoder().decode(bytes));
}
