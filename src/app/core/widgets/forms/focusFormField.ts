/**
 * Moves the focus to form fields, for example to one with an error. Forms wrap each field in an element whose
 * `data-form-field` holds the field's name.
 */

export type FieldErrors = Partial<Record<string, string>>;

/** Returns the first field with an error, in the order of `fields`. */
export function firstInvalidField(
  fields: readonly string[],
  errors: FieldErrors,
  skipped: ReadonlySet<string> = new Set(),
): string | null {
  return fields.find((field) => errors[field] && !skipped.has(field)) ?? null;
}

export const omitErrorsOfChangedFields = (changed: object, errors: FieldErrors): FieldErrors =>
  Object.fromEntries(Object.entries(errors).filter(([field]) => !Object.hasOwn(changed, field)));

// excludes the hidden native input of select boxes, which comes after the element that takes the focus
const FOCUSABLE =
  ':is(input, textarea, button):enabled:not([aria-hidden="true"]), [tabindex]:not([tabindex="-1"])';

function findFocusableControl(field: HTMLElement): HTMLElement | null {
  if (field.hidden || field.getAttribute('aria-hidden') === 'true') return null;
  return field.matches('input, textarea, button, [tabindex]') ? field : field.querySelector(FOCUSABLE);
}

/** Returns the names of the fields that can get the focus, from top to bottom: none if the form is gone. */
export function listFocusableFormFields(container: HTMLElement): string[] {
  return [...container.querySelectorAll<HTMLElement>('[data-form-field]')]
    .filter((field) => field.checkVisibility() && findFocusableControl(field))
    .map((field) => field.dataset.formField ?? '');
}

/** Scrolls to the field and focuses its control. Returns false if it has none. */
export function focusFormField(container: HTMLElement | null, name: string | null): boolean {
  if (!container || !name) return false;
  const field = container.querySelector<HTMLElement>(`[data-form-field="${CSS.escape(name)}"]`);
  const target = field && findFocusableControl(field);
  if (!target) return false;
  field.scrollIntoView({ behavior: 'smooth', block: 'center' });
  requestAnimationFrame(() => target.focus({ preventScroll: true }));
  return true;
}

/** Focuses the first control of a form that has just appeared, unless the form has set the focus itself. */
export function focusFirstControl(container: HTMLElement): void {
  if (!container.contains(document.activeElement)) container.querySelector<HTMLElement>(FOCUSABLE)?.focus();
}
