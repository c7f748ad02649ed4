/**
 * Serialises equal values to the same text, so that they have the same digest. The phone compares digests with the
 * server's, so this text must match the server's byte for byte.
 */
import { sha256Hex } from './digests';

/**
 * Object without a prototype: in a plain one, a member called "__proto__" would set the prototype and be missing in the
 * digest. `Object.create(null)` would work, too, but take twice as long for a large package.
 */
class Members {
  [name: string]: unknown;
}
Object.setPrototypeOf(Members.prototype, null);

/**
 * Copies every object with its members sorted by name. JavaScript always puts array indexes first, in numeric order;
 * the server follows the same rule.
 */
function sortObjectMembers(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(sortObjectMembers);
  const source = value as Record<string, unknown>;
  const sorted = new Members();
  for (const name of Object.keys(source).sort()) sorted[name] = sortObjectMembers(source[name]);
  return sorted;
}

export function canonicalJson(value: unknown): string {
  return JSON.stringify(sortObjectMembers(value));
}

export function canonicalJsonBytes(value: unknown): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(canonicalJson(value));
}

export function digestCanonicalJson(value: unknown): Promise<string> {
  return sha256Hex(canonicalJsonBytes(value));
}

/** Ignores the order of members. A missing value equals nothing, not even another missing one. */
export function sameJsonContent(a: unknown, b: unknown): boolean {
  if (a == null || b == null) return false;
  // the order is nearly always the same, and sorting takes longer than the comparison
  return JSON.stringify(a) === JSON.stringify(b) || canonicalJson(a) === canonicalJson(b);
}
