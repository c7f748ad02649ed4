import { type ChangeEvent, useState } from 'react';
import { type FieldErrors, firstInvalidField } from '../../widgets/forms/focusFormField';
import { useFieldErrors } from '../../widgets/forms/useFieldErrors';
import { isFormDirty } from './edits';

/**
 * State of a form: its values, their errors, and whether there are unsaved edits. Later changes of `start` are ignored.
 * `check` returns the errors in the order of the fields. Use `useUnsavedEdits` for forms that stay on the screen and
 * must show colleagues' changes.
 */
export function useRecordForm<Values extends object>(
  start: Values,
  check: (values: Values) => Partial<Record<keyof Values & string, string>> = () => ({}),
) {
  const [initial] = useState(start);
  const [values, setValues] = useState(initial);
  const { errors, find, refuse, edit } = useFieldErrors();
  const dirty = isFormDirty(initial, values);

  function change(changed: Partial<Values>) {
    setValues((current) => ({ ...current, ...changed }));
    edit(changed);
  }

  function validate() {
    const found: FieldErrors = check(values);
    find(found);
    return firstInvalidField(Object.keys(found), found);
  }

  const set = (name: string, value: unknown) => change({ [name]: value } as Partial<Values>);

  return {
    values,
    errors,
    dirty,
    change,
    /** Props of a text field. `help` shows while there is no error. */
    field: (name: keyof Values & string, help?: string) => ({
      'data-form-field': name,
      value: values[name] ?? '',
      error: Boolean(errors[name]),
      helperText: errors[name] || help,
      onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => set(name, target.value),
    }),
    /** Props of a `SearchableSelect`. */
    choice: (name: keyof Values & string, help?: string) => ({
      name,
      value: String(values[name] ?? ''),
      error: errors[name],
      helperText: help,
      onChange: (chosen: string) => set(name, chosen),
    }),
    /** Props of a `SwitchWithHelp`. */
    flag: (name: keyof Values & string) => ({
      value: Boolean(values[name]),
      onChange: (isOn: boolean) => set(name, isOn),
    }),
    /** Props of an `EditorDialog`, or options of `useFormSubmit`. */
    editor: (save: (values: Values) => unknown) => ({
      dirty,
      validate,
      onSave: () => save(values),
      onRefused: refuse,
    }),
  };
}
