/**
 * Each Portal numbers its executions. The numbers are compared as text, as they may be too large for a JavaScript
 * number.
 */
import type { Schema } from './data/schema';

export type ExecutionNumber = bigint | number | string | null | undefined;

/** Schema for the number in records; empty if missing. */
export const executionNumber: Schema<number | string> = {
  parse: (sent) => (typeof sent === 'number' || typeof sent === 'string' ? sent : ''),
};

/**
 * Returns the digits; empty if the value is no positive integer, such as "OFFLINE" for executions created on a phone.
 */
export function positiveIntegerText(value: ExecutionNumber): string {
  if (typeof value === 'number' && !Number.isSafeInteger(value)) return '';
  const text = String(value).trim();
  return /^[1-9][0-9]*$/.test(text) ? text : '';
}

export function formatExecutionNumber(value: ExecutionNumber): string {
  const digits = positiveIntegerText(value);
  return digits ? digits.padStart(6, '0') : '—';
}

/** For sorting; rows without a number come last in both directions. */
export function compareExecutionNumbers(
  a: ExecutionNumber,
  b: ExecutionNumber,
  direction: 1 | -1 = 1,
): number {
  const first = positiveIntegerText(a);
  const second = positiveIntegerText(b);
  if (first === second) return 0;
  if (!first || !second) return first ? -1 : 1;
  const smaller = first.length === second.length ? first < second : first.length < second.length;
  return smaller ? -direction : direction;
}
