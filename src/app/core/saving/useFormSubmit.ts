import { type FormEvent, useEffect, useRef } from 'react';
import { fieldErrorsOf } from '../../../client/errors';
import { type FieldErrors, focusFormField, listFocusableFormFields } from '../widgets/forms/focusFormField';
import { showErrorNotice } from '../widgets/notices/notice';
import { useBusyAction } from './useBusyAction';

export interface FormSubmitOptions {
  /** Shows the errors in the form, and returns the name of the first invalid field, which gets the focus. */
  validate?: () => string | null;
  /** Message that the form has errors, in addition to those at the fields. */
  incompleteText?: string;
  /** A returned promise keeps the form busy until it settles. */
  onSave: () => unknown;
  /** Shows the server's errors at their fields. An error without a field appears as a message. */
  onRefused?: (errors: FieldErrors) => void;
  /** Returns the fields that an error is about, if the server doesn't name them. */
  readRefusal?: (failure: unknown) => FieldErrors;
}

/** Handles the submission of a form: validates it first, and saves it only once. */
export function useFormSubmit(options: FormSubmitOptions) {
  const { validate = () => null, incompleteText, onSave, onRefused, readRefusal = fieldErrorsOf } = options;
  const { busy, run } = useBusyAction();
  /** Moves the focus to the field that the server refused, as soon as the form is enabled again. */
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
    // in the next frame, the field has its message and its final position
    requestAnimationFrame(() => focusFormField(form, invalid));
  }

  async function save(form: HTMLElement) {
    try {
      await onSave();
    } catch (failure) {
      const refused = readRefusal(failure);
      const first = listFocusableFormFields(form).find((name) => refused[name]);
      if (!onRefused || first === undefined) throw failure;
      onRefused(refused);
      correction.current = () => focusFormField(form, first);
    }
  }

  return { busy, submit };
}
