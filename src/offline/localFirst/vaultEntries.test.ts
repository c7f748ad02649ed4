/*
 * Checks that keys of 0 and 257 characters are refused while 256 pass, and that a value needs a
 * JSON form, which `null` has and `undefined` hasn't.
 */
import { expect, test } from 'vitest';
import { assertVaultEntryLimits } from './vaultEntries';

test.each<[string, string, unknown, string | null]>([
  ['the longest allowed key', 'k'.repeat(256), null, null],
  ['a key that is too long', 'k'.repeat(257), null, 'START2_KEY_LIMIT'],
  ['an empty key', '', null, 'START2_KEY_LIMIT'],
  ['a value without a JSON form', 'key', undefined, 'START2_JSON_LIMIT'],
])('writing %s to the vault gives the error $3', (_, key, value, code) => {
  const check = () => assertVaultEntryLimits(key, value);
  if (code) expect(check).toThrow(code);
  else expect(check).not.toThrow();
});
