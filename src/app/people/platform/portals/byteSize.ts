/*
 * Turns a byte count into short text, dividing by 1024 until the number fits its unit.
 */
import { formatNumberPtBr } from '../../../../text/numbers';

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'];

/** Formats 1536 as "1,5 KB", for example. */
export function formatByteSize(bytes: number): string {
  // Negative counts become 0. For 1536 the loop runs once and gives 1.5 in KB; TB is the last
  // unit, however large the number.
  let [value, unit] = [Math.max(bytes, 0), 0];
  while (value >= 1024 && unit < UNITS.length - 1) {
    value /= 1024;
    unit += 1;
  }
  return `${formatNumberPtBr(value, unit === 0 ? 0 : 1)} ${UNITS[unit]}`;
}
