/*
 * Covers the UUID check and what `randomUuid` does where the browser's own function is missing:
 * build from random bytes, or throw.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { isUuid, randomUuid } from './identifiers';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['3F2504E0-4F89-41D3-9A0C-0305E82C3301', true],
  ['3f2504e0-4f89-01d3-9a0c-0305e82c3301', false],
  ['3f2504e0-4f89-41d3-7a0c-0305e82c3301', false],
  ['3f2504e04f8941d39a0c0305e82c3301', false],
  [null, false],
])('accepts %s as a valid UUID: %s', (value, expected) => {
  expect(isUuid(value)).toBe(expected);
});

it('creates a version-4 UUID from secure random bytes if the browser has no function for it', () => {
  // With all bits set, the forced ones show: byte 6 turns from ff into 4f (version), byte 8 into
  // bf (variant).
  vi.stubGlobal('crypto', { getRandomValues: (bytes: Uint8Array) => bytes.fill(0xff) });
  expect(randomUuid()).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff');
});

it('throws an error instead of creating an id without a secure random source', () => {
  vi.stubGlobal('crypto', undefined);
  expect(randomUuid).toThrow(expect.objectContaining({ code: 'CSPRNG_UNAVAILABLE', fatal: true }));
});
