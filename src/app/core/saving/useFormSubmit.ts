import { type FormEvent, useEffect, useRef } from 'react';
import { fieldErrorsOf } from '../../../client/errors';
import { type FieldErrors, focusFormField, reachableFormFields } from '../widgets/forms/focusFormField';
import { showErrorNotice } from '../widgets/notices/notice';
import { useBusyAction } from './useBusyAction';

export interface FormSubmitOptions {
  /** Shows what must be corrected and names the first such field, to which people are taken. */
  validate?: () => string | null;
  /** The message that there is such a field, besides what stands at it. */
  incompleteText?: string;
  /** A returned promise keeps the form busy until it settles. */
  onSave: () => unknown;
  /** Shows what the server refused, field by field. A failure about no field is told as a whole. */
  onRefused?: (errors: FieldErrors) => void;
  /** For refusals that mean a field without naming it. */
  readRefusal?: (failure: unknown) => FieldErrors;
}

/** What happens when somebody sends a form: it is corrected first, and saved once. */
export function useFormSubmit(options: FormSubmitOptions) {
  const { validate = () => null, incompleteText, onSave, onRefused, readRefusal = fieldErrorsOf } = options;
  const { busy, run } = useBusyAction();
  /** Leads to the field that the server refused, as soon as the form can be used again. */
  const correction = useRef<(() => void) | null>(null);

  useEffect(() => {
    if (busy) return;
    correction.current?.();
    correction.current = null;
  }, [busy]);

  function submit(event: FormEvent<HTMLElement>) {
    event.preventDefault();
    const form = event.currentTarget;
    const invalid = validate();
    if (!invalid) {
      run(() => save(form));
      return;
    }
    if (incompleteText) showErrorNotice(incompleteText);
    // by the next frame the field has its message, and its final place
    requestAnimationFrame(() => focusFormField(form, invalid));
  }

  async function save(form: HTMLElement) {
    try {
      await onSave();
    } catch (failure) {
      const refused = readRefusal(failure);
      const first = reachableFormFields(form).find((name) => refused[name]);
      if (!onRefused || first === undefined) throw failure;
      onRefused(refused);
      correction.current = () => focusFormField(form, first);
    }
  }

  return { busy, submit };
}
