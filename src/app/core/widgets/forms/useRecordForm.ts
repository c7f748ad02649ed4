import { type ChangeEvent, useState } from 'react';
import { type FieldErrors, firstInvalidField } from './focusFormField';
import { isFormDirty } from './formState';
import type { FormSubmitOptions } from './useFormSubmit';

/**
 * The values of a form, what is wrong with them, and whether leaving would lose edits. `start` counts when the
 * form is first drawn. `check` names what must be corrected, in the order in which the form shows its fields.
 */
export function useRecordForm<Values extends object>(
  start: Values,
  check: (values: Values) => Partial<Record<keyof Values & string, string>>,
  readRefusal?: FormSubmitOptions['readRefusal'],
) {
  const [initial] = useState(start);
  const [values, setValues] = useState(initial);
  const [errors, setErrors] = useState<FieldErrors>({});
  const dirty = isFormDirty(initial, values);

  function change(changed: Partial<Values>) {
    setValues((current) => ({ ...current, ...changed }));
    setErrors((current) =>
      Object.fromEntries(Object.entries(current).filter(([name]) => !Object.hasOwn(changed, name))),
    );
  }

  function validate() {
    const found: FieldErrors = check(values);
    setErrors(found);
    return firstInvalidField(Object.keys(found), found);
  }

  return {
    values,
    errors,
    dirty,
    change,
    /** To spread on a text field; `help` shows while nothing is wrong. */
    field: (name: keyof Values & string, help?: string) => ({
      'data-form-field': name,
      value: values[name] ?? '',
      error: Boolean(errors[name]),
      helperText: errors[name] || help,
      onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
        change({ [name]: target.value } as Partial<Values>),
    }),
    /** To spread on an `EditorDialog`, or to hand to `useFormSubmit`. */
    editor: (save: (values: Values) => unknown) => ({
      dirty,
      validate,
      onSave: () => save(values),
      onRefused: setErrors,
      readRefusal,
    }),
  };
}
