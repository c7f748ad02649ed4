/*
 * Checks that `isSha256Hex` refuses a digest in capitals or one that is a character short.
 */
import { expect, it } from 'vitest';
import { isSha256Hex } from './digests';

it('accepts a SHA-256 digest only with 64 characters in lower case', () => {
  expect(isSha256Hex('a'.repeat(64))).toBe(true);
  expect(isSha256Hex('A'.repeat(64))).toBe(false);
  expect(isSha256Hex('a'.repeat(63))).toBe(false);
});
