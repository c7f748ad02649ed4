/**
 * Brings people to the field that needs them. Forms wrap each field in an element whose `data-form-field`
 * holds the field's name.
 */

type FieldErrors = Partial<Record<string, string | null>>;

/** The first field with an error, in the order in which the form shows them. */
export function firstInvalidField(
  fields: readonly string[],
  errors: FieldErrors,
  skipped: ReadonlySet<string> = new Set(),
): string | null {
  return fields.find((field) => errors[field] && !skipped.has(field)) ?? null;
}

// select boxes keep a native input that nobody sees: it comes after the element that takes the focus
const FOCUSABLE =
  ':is(input, textarea, button):enabled:not([aria-hidden="true"]), [tabindex]:not([tabindex="-1"])';

function focusTarget(field: HTMLElement): HTMLElement | null {
  return field.matches('input, textarea, button, [tabindex]') ? field : field.querySelector(FOCUSABLE);
}

/** Scrolls to the field and focuses its control; false when there is nothing to focus. */
export function focusFormField(container: HTMLElement | null, name: string | null): boolean {
  if (!container || !name) return false;
  const field = container.querySelector<HTMLElement>(`[data-form-field="${CSS.escape(name)}"]`);
  if (!field || field.hidden || field.getAttribute('aria-hidden') === 'true') return false;
  const target = focusTarget(field);
  if (!target) return false;
  field.scrollIntoView({ behavior: 'smooth', block: 'center' });
  requestAnimationFrame(() => target.focus({ preventScroll: true }));
  return true;
}
