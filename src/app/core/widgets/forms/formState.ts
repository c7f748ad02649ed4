/**
 * Tells whether a form holds unsaved edits, by what its values mean and not by how they happen to be kept:
 * the order of the keys, or a field that was typed in and emptied again, is no edit.
 */

export function canonicalFormValue(value: unknown): unknown {
  if (value === undefined || value === '' || Number.isNaN(value)) return null;
  if (Array.isArray(value)) return value.map(canonicalFormValue);
  if (value instanceof File) {
    return { name: value.name, size: value.size, type: value.type, lastModified: value.lastModified };
  }
  if (value instanceof Date) return value.toJSON();
  if (typeof value !== 'object' || value === null) return value;
  return Object.fromEntries(
    Object.entries(value)
      .sort(([a], [b]) => a.localeCompare(b))
      .map(([key, member]) => [key, canonicalFormValue(member)]),
  );
}

export function formValueFingerprint(value: unknown): string {
  return JSON.stringify(canonicalFormValue(value));
}

export function isFormDirty(initial: unknown, current: unknown): boolean {
  return formValueFingerprint(initial) !== formValueFingerprint(current);
}

/** Those of the values that differ from the saved ones. */
export function editsOf<Values extends object>(
  saved: Partial<Values>,
  values: Partial<Values>,
): Partial<Values> {
  const names = Object.keys(values) as (keyof Values)[];
  return Object.fromEntries(
    names.filter((name) => isFormDirty(saved[name], values[name])).map((name) => [name, values[name]]),
  ) as Partial<Values>;
}
