import { throwCoded } from '../../text/data/codedErrors';

const MAX_KEY_LENGTH = 256;
const MAX_JSON_LENGTH = 1_000_000;

/** Keeps records small enough for every phone's vault. Stores call it before each write. */
export function assertVaultEntryLimits(key: string, value: unknown): void {
  if (key.length === 0 || key.length > MAX_KEY_LENGTH) throwCoded('START2_KEY_LIMIT');
  const json: string | undefined = JSON.stringify(value);
  if (json === undefined || json.length > MAX_JSON_LENGTH) throwCoded('START2_JSON_LIMIT');
}
