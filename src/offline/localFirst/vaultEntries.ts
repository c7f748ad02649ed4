/** What every store of local work asks of an entry of the vault, whatever the entry is about. */
import { throwCoded } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';

const MAX_KEY_LENGTH = 256;
const MAX_JSON_LENGTH = 1_000_000;

/** Keeps records small enough for every phone's vault. To be called before each write; returns the value's JSON. */
export function assertVaultEntryLimits(key: string, value: unknown): string {
  if (key.length === 0 || key.length > MAX_KEY_LENGTH) throwCoded('START2_KEY_LIMIT');
  const json: string | undefined = JSON.stringify(value);
  return json !== undefined && json.length <= MAX_JSON_LENGTH ? json : throwCoded('START2_JSON_LIMIT');
}

/** To be called on what was read, before anything of it is believed. */
export function requireRecord(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : throwCoded('START2_INVALID_RECORD');
}
