import type { FormEvent } from 'react';
import { useBusyAction } from '../useBusyAction';
import { focusFormField } from './focusFormField';

export interface FormSubmitOptions {
  /** Shows what must be corrected and names the first such field, to which people are taken. */
  validate: () => string | null;
  /** A returned promise keeps the form busy until it settles. */
  onSave: () => unknown;
}

/** What happens when somebody sends a form: it is corrected first, and saved once. */
export function useFormSubmit({ validate, onSave }: FormSubmitOptions) {
  const { busy, run } = useBusyAction();

  function submit(event: FormEvent<HTMLElement>) {
    event.preventDefault();
    const form = event.currentTarget;
    const invalid = validate();
    // by the next frame the field has its message, and its final place
    if (invalid) requestAnimationFrame(() => focusFormField(form, invalid));
    else run(onSave);
  }

  return { busy, submit };
}
