/** Checks for values that come from storage or from the network and may be anything. */

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** A pattern alone would read a missing value as the text "undefined", and may find it sound. */
export function isTextLike(value: unknown, pattern: RegExp): value is string {
  return typeof value === 'string' && pattern.test(value);
}

/** Whether each of these members has exactly this value; what else the record holds doesn't matter. */
export function hasMembers(record: object, expected: object): boolean {
  return Object.entries(expected).every(([name, value]) => Reflect.get(record, name) === value);
}
