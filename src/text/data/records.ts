/** Checks for values that come from storage or from the network and may be anything. */
import { throwCoded } from './codedErrors';

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

export function requireStart2Record(value: unknown): Record<string, unknown> {
  return isRecord(value) ? value : throwCoded('START2_INVALID_RECORD');
}
