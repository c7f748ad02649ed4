/**
 * Brings people to the field that needs them. Forms wrap each field in an element whose `data-form-field`
 * holds the field's name.
 */

export type FieldErrors = Partial<Record<string, string>>;

/** The first field with an error, in the order in which the form shows them. */
export function firstInvalidField(
  fields: readonly string[],
  errors: FieldErrors,
  skipped: ReadonlySet<string> = new Set(),
): string | null {
  return fields.find((field) => errors[field] && !skipped.has(field)) ?? null;
}

/** What is being corrected is no longer complained about. */
export const errorsBeside = (changed: object, errors: FieldErrors): FieldErrors =>
  Object.fromEntries(Object.entries(errors).filter(([field]) => !Object.hasOwn(changed, field)));

// select boxes keep a native input that nobody sees: it comes after the element that takes the focus
const FOCUSABLE =
  ':is(input, textarea, button):enabled:not([aria-hidden="true"]), [tabindex]:not([tabindex="-1"])';

function focusTarget(field: HTMLElement): HTMLElement | null {
  if (field.hidden || field.getAttribute('aria-hidden') === 'true') return null;
  return field.matches('input, textarea, button, [tabindex]') ? field : field.querySelector(FOCUSABLE);
}

/** The names of the fields that people can be brought to, from top to bottom; none once the form is gone. */
export function reachableFormFields(container: HTMLElement): string[] {
  return [...container.querySelectorAll<HTMLElement>('[data-form-field]')]
    .filter((field) => field.checkVisibility() && focusTarget(field))
    .map((field) => field.dataset.formField ?? '');
}

/** Scrolls to the field and focuses its control; false when there is nothing to focus. */
export function focusFormField(container: HTMLElement | null, name: string | null): boolean {
  if (!container || !name) return false;
  const field = container.querySelector<HTMLElement>(`[data-form-field="${CSS.escape(name)}"]`);
  const target = field && focusTarget(field);
  if (!target) return false;
  field.scrollIntoView({ behavior: 'smooth', block: 'center' });
  requestAnimationFrame(() => target.focus({ preventScroll: true }));
  return true;
}

/** For a form that has just come into view, unless it has placed the focus itself. */
export function focusFirstControl(container: HTMLElement): void {
  if (!container.contains(document.activeElement)) container.querySelector<HTMLElement>(FOCUSABLE)?.focus();
}
