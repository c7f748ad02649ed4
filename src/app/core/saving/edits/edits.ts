/**
 * Detects unsaved edits of a form by the meaning of its values: neither another order of keys nor a field that was
 * filled and emptied again is an edit.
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

/** Returns the values that differ from the saved ones. */
export function findEdits<Values extends object>(
  saved: Partial<Values>,
  values: Partial<Values>,
): Partial<Values> {
  const names = Object.keys(values) as (keyof Values)[];
  return Object.fromEntries(
    names.filter((name) => isFormDirty(saved[name], values[name])).map((name) => [name, values[name]]),
  ) as Partial<Values>;
}

/**
 * Three-way merge: applies the user's edits since `before` to the record as it is `now`, with colleagues' changes. In
 * lists of choices, only those that the user has added or removed are changed.
 */
export function mergeEdits<Values extends object>(now: Values, before: Values, values: Values): Values {
  const edits = Object.entries(findEdits(before, values)).map(([name, edited]) => {
    const [present, past] = [now, before].map((record) => record[name as keyof Values]);
    const areChoices = isChoiceList(present) && isChoiceList(past) && isChoiceList(edited);
    return [name, areChoices ? mergeSelectedOptions(present, past, edited) : edited];
  });
  return { ...now, ...Object.fromEntries(edits) };
}

const isChoiceList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((choice) => typeof choice === 'string');

/**
 * Three-way merge of a list: adds and removes the choices that the user has changed since `before`, and keeps all
 * others as colleagues have left them.
 */
export function mergeSelectedOptions(now: string[], before: string[], chosen: string[]): string[] {
  const kept = now.filter((choice) => chosen.includes(choice) || !before.includes(choice));
  return [...new Set([...kept, ...chosen.filter((choice) => !before.includes(choice))])];
}
