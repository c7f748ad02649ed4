import { expect, test } from 'vitest';
import { createSealingKey, decryptSealedRecord, publicKeyOf, sealRecord } from './sealedRecords';

test('a letter says nothing to whoever doesn’t have its key', async () => {
  const privateKey = await createSealingKey();
  const publicKey = publicKeyOf(privateKey);
  const sealedRecord = await sealRecord(publicKey, { text: 'Ana' });
  expect(await decryptSealedRecord(privateKey, sealedRecord)).toEqual({ text: 'Ana' });
  expect(Buffer.from(sealedRecord.content).toString()).not.toContain('Ana');
  await expect(decryptSealedRecord(await createSealingKey(), sealedRecord)).rejects.toThrow();
  await expect(decryptSealedRecord(publicKey, sealedRecord)).rejects.toThrow();
});
