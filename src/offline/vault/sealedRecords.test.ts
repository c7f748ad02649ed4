import { expect, test } from 'vitest';
import { createRecordDecryptionKey, decryptSealedRecord, encryptRecord, publicKeyOf } from './sealedRecords';

test('a letter says nothing to whoever doesn’t have its key', async () => {
  const privateKey = await createRecordDecryptionKey();
  const publicKey = publicKeyOf(privateKey);
  const sealedRecord = await encryptRecord(publicKey, { text: 'Ana' });
  expect(await decryptSealedRecord(privateKey, sealedRecord)).toEqual({ text: 'Ana' });
  expect(Buffer.from(sealedRecord.content).toString()).not.toContain('Ana');
  await expect(decryptSealedRecord(await createRecordDecryptionKey(), sealedRecord)).rejects.toThrow();
  await expect(decryptSealedRecord(publicKey, sealedRecord)).rejects.toThrow();
});
