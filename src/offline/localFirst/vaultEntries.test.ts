import { expect, test } from 'vitest';
import { assertVaultEntryLimits } from './vaultEntries';

test.each<[string, string, unknown, string | null]>([
  ['the longest key and nothing', 'k'.repeat(256), null, null],
  ['a longer key', 'k'.repeat(257), null, 'START2_KEY_LIMIT'],
  ['no key', '', null, 'START2_KEY_LIMIT'],
  ['the longest text, with its quotes', 'key', 'a'.repeat(999_998), null],
  ['a longer text', 'key', 'a'.repeat(999_999), 'START2_JSON_LIMIT'],
  ['what JSON cannot hold', 'key', undefined, 'START2_JSON_LIMIT'],
])('%s', (_, key, value, code) => {
  const check = () => assertVaultEntryLimits(key, value);
  if (code) expect(check).toThrow(code);
  else expect(check).not.toThrow();
});
