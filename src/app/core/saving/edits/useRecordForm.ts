import { type ChangeEvent, useState } from 'react';
import { type FieldErrors, firstInvalidField } from '../../widgets/forms/focusFormField';
import { useFieldErrors } from '../../widgets/forms/useFieldErrors';
import { isFormDirty } from './edits';

/**
 * The values of a form, what is wrong with them, and whether leaving would lose edits. `start` counts when the
 * form is first drawn. `check` names what must be corrected, in the order in which the form shows its fields.
 * Forms that stay on the screen, where colleagues' changes must show in them, hold their edits by `useEditsOver`.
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
    /** To spread on a text field; `help` shows while nothing is wrong. */
    field: (name: keyof Values & string, help?: string) => ({
      'data-form-field': name,
      value: values[name] ?? '',
      error: Boolean(errors[name]),
      helperText: errors[name] || help,
      onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => set(name, target.value),
    }),
    /** To spread on a `SearchableSelect`. */
    choice: (name: keyof Values & string, help?: string) => ({
      name,
      value: String(values[name] ?? ''),
      error: errors[name],
      helperText: help,
      onChange: (chosen: string) => set(name, chosen),
    }),
    /** To spread on a `SwitchWithHelp`. */
    flag: (name: keyof Values & string) => ({
      value: Boolean(values[name]),
      onChange: (isOn: boolean) => set(name, isOn),
    }),
    /** To spread on an `EditorDialog`, or to hand to `useFormSubmit`. */
    editor: (save: (values: Values) => unknown) => ({
      dirty,
      validate,
      onSave: () => save(values),
      onRefused: refuse,
    }),
  };
}
