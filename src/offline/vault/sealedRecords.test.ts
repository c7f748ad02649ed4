import { expect, test } from 'vitest';
import { createSealingKey, openSealedRecord, publicKeyOf, sealRecord } from './sealedRecords';

test('a letter says nothing to whoever doesn’t have its key', async () => {
  const letterKey = await createSealingKey();
  const seal = publicKeyOf(letterKey);
  const letter = await sealRecord(seal, { text: 'Ana' });
  expect(await openSealedRecord(letterKey, letter)).toEqual({ text: 'Ana' });
  expect(Buffer.from(letter.content).toString()).not.toContain('Ana');
  await expect(openSealedRecord(await createSealingKey(), letter)).rejects.toThrow();
  await expect(openSealedRecord(seal, letter)).rejects.toThrow();
});
