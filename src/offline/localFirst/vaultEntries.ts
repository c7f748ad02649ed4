/** Checks for vault entries of all kinds. */
import { throwCoded } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';

const MAX_KEY_LENGTH = 256;

/**
 * Returns the value's JSON. Throws if the vault can't take the key, or if the value has no JSON. To be called before
 * each write; the transaction itself limits the length of the JSON.
 */
export function assertVaultEntryLimits(key: string, value: unknown): string {
  if (key.length === 0 || key.length > MAX_KEY_LENGTH) throwCoded('START2_KEY_LIMIT');
  const json: string | undefined = JSON.stringify(value);
  return json ?? throwCoded('START2_JSON_LIMIT');
}

/** To be called on data from outside before its members are read. */
export function requireRecord(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : throwCoded('START2_INVALID_RECORD');
}
