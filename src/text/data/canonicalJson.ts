/**
 * One text, and so one digest, for each value, whoever writes it. The server computes many of the digests that
 * the phone compares, so this text must match the server's byte for byte.
 */
import { sha256Hex } from './digests';

/**
 * A plain object would take a member called "__proto__" for its prototype and leave it out of the digest. Objects
 * without a class (`Object.create(null)`) would do as well, at twice the time for a large package.
 */
class Members {
  [name: string]: unknown;
}
Object.setPrototypeOf(Members.prototype, null);

/**
 * Copies every object with its members in sorted order. JavaScript itself keeps names that are array indexes
 * ahead of the others, in numeric order; the server follows the same rule.
 */
function sortMembers(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value;
  if (Array.isArray(value)) return value.map(sortMembers);
  const source = value as Record<string, unknown>;
  const sorted = new Members();
  for (const name of Object.keys(source).sort()) sorted[name] = sortMembers(source[name]);
  return sorted;
}

export function canonicalJson(value: unknown): string {
  return JSON.stringify(sortMembers(value));
}

export function canonicalJsonBytes(value: unknown): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(canonicalJson(value));
}

export function digestCanonicalJson(value: unknown): Promise<string> {
  return sha256Hex(canonicalJsonBytes(value));
}

/** Whatever the order of the members. A missing side never matches, not even another missing one. */
export function sameJsonContent(a: unknown, b: unknown): boolean {
  return a != null && b != null && canonicalJson(a) === canonicalJson(b);
}
