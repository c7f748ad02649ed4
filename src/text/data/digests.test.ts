import { expect, it } from 'vitest';
import { isSha256Hex } from './digests';

it('takes a digest in lower case only', () => {
  expect(isSha256Hex('a'.repeat(64))).toBe(true);
  expect(isSha256Hex('A'.repeat(64))).toBe(false);
  expect(isSha256Hex('a'.repeat(63))).toBe(false);
});
