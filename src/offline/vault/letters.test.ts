/*
 * Checks that a sealed letter opens only with the key its seal was derived from: another new key
 * fails, and so does the seal itself.
 */
import { expect, test } from 'vitest';
import { newLetterKey, openLetter, sealLetter, sealOf } from './letters';

test('a letter says nothing to whoever doesn’t have its key', async () => {
  const letterKey = await newLetterKey();
  const seal = sealOf(letterKey);
  const letter = await sealLetter(seal, { text: 'Ana' });
  expect(await openLetter(letterKey, letter)).toEqual({ text: 'Ana' });
  expect(Buffer.from(letter.content).toString()).not.toContain('Ana');
  await expect(openLetter(await newLetterKey(), letter)).rejects.toThrow();
  await expect(openLetter(seal, letter)).rejects.toThrow();
});
