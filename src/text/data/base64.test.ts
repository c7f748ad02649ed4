/*
 * Compares the conversions with Node's `Buffer` as an independent reference.
 */
import { expect, test } from 'vitest';
import { base64ToBytes, base64UrlToBytes, bytesToBase64 } from './base64';

test('encodes and decodes bytes of any length, also across slices', () => {
  // 251 doesn't divide the slice length, so swapped slices would show.
  const all = Uint8Array.from({ length: 20_000 }, (_, index) => index % 251);
  // Around one slice of 6,144 bytes, and across four.
  for (const length of [0, 1, 2, 3, 6_143, 6_144, 6_145, 20_000]) {
    const bytes = all.subarray(0, length);
    const base64 = bytesToBase64(bytes);
    expect(base64).toBe(Buffer.from(bytes).toString('base64'));
    expect(base64ToBytes(base64)).toEqual(bytes);
    expect(base64UrlToBytes(Buffer.from(bytes).toString('base64url'))).toEqual(bytes);
  }
});
