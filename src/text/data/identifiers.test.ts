import { afterEach, expect, it, vi } from 'vitest';
import { isUuid, randomUuid } from './identifiers';

afterEach(() => vi.unstubAllGlobals());

it.each([
  ['3F2504E0-4F89-41D3-9A0C-0305E82C3301', true],
  ['3f2504e0-4f89-01d3-9a0c-0305e82c3301', false],
  ['3f2504e0-4f89-41d3-7a0c-0305e82c3301', false],
  ['3f2504e04f8941d39a0c0305e82c3301', false],
  [null, false],
])('tells whether %s is a UUID', (value, expected) => {
  expect(isUuid(value)).toBe(expected);
});

it('builds a version-4 UUID from secure bytes where the platform has no ready one', () => {
  vi.stubGlobal('crypto', { getRandomValues: (bytes: Uint8Array) => bytes.fill(0xff) });
  expect(randomUuid()).toBe('ffffffff-ffff-4fff-bfff-ffffffffffff');
});

it('gives out no id without a secure source', () => {
  vi.stubGlobal('crypto', undefined);
  expect(randomUuid).toThrow(expect.objectContaining({ code: 'CSPRNG_UNAVAILABLE', fatal: true }));
});
