/** Checks for values of unknown type, from storage or the network. */

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}

/** Excludes values that aren't text: a pattern alone would match a missing value as "undefined". */
export function isTextMatching(value: unknown, pattern: RegExp): value is string {
  return typeof value === 'string' && pattern.test(value);
}

/** Whether `record` has all members of `expected` with the same values; it may have others. */
export function hasSameMemberValues(record: object, expected: object): boolean {
  return Object.entries(expected).every(([name, value]) => Reflect.get(record, name) === value);
}
