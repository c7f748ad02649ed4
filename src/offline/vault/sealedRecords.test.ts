import { expect, test } from 'vitest';
import { createSealingKey, openSealedRecord, publicKeyOf, sealRecord } from './sealedRecords';

test('a letter says nothing to whoever doesn’t have its key', async () => {
  const privateKey = await createSealingKey();
  const publicKey = publicKeyOf(privateKey);
  const sealedRecord = await sealRecord(publicKey, { text: 'Ana' });
  expect(await openSealedRecord(privateKey, sealedRecord)).toEqual({ text: 'Ana' });
  expect(Buffer.from(sealedRecord.content).toString()).not.toContain('Ana');
  await expect(openSealedRecord(await createSealingKey(), sealedRecord)).rejects.toThrow();
  await expect(openSealedRecord(publicKey, sealedRecord)).rejects.toThrow();
});
