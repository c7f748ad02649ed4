/*
 * Encrypts a record with a public key and checks which keys can read it back.
 */
import { expect, test } from 'vitest';
import { createRecordDecryptionKey, decryptSealedRecord, encryptRecord, publicKeyOf } from './sealedRecords';

test('an encrypted record can be read only with its private key', async () => {
  const privateKey = await createRecordDecryptionKey();
  const publicKey = publicKeyOf(privateKey);
  const sealedRecord = await encryptRecord(publicKey, { text: 'Ana' });
  expect(await decryptSealedRecord(privateKey, sealedRecord)).toEqual({ text: 'Ana' });
  expect(Buffer.from(sealedRecord.content).toString()).not.toContain('Ana');
  // Another private key derives another AES key, with which the authentication of AES-GCM fails.
  await expect(decryptSealedRecord(await createRecordDecryptionKey(), sealedRecord)).rejects.toThrow();
  // Without its private member the key is imported as a public one, for which Web Crypto refuses
  // the usage `deriveKey`.
  await expect(decryptSealedRecord(publicKey, sealedRecord)).rejects.toThrow();
});
