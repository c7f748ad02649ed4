/** Checks for vault entries of all kinds. */
import { throwCoded } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';

const MAX_KEY_LENGTH = 256;
const MAX_JSON_LENGTH = 1_000_000;

/**
 * Throws if the entry exceeds the limits of phones' vaults, otherwise returns the value's JSON. To be called before
 * each write.
 */
export function assertVaultEntryLimits(key: string, value: unknown): string {
  if (key.length === 0 || key.length > MAX_KEY_LENGTH) throwCoded('START2_KEY_LIMIT');
  const json: string | undefined = JSON.stringify(value);
  return json !== undefined && json.length <= MAX_JSON_LENGTH ? json : throwCoded('START2_JSON_LIMIT');
}

/** To be called on data from outside before its members are read. */
export function requireRecord(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : throwCoded('START2_INVALID_RECORD');
}
