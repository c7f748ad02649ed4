/*
 * Connects a record that is being edited with its input fields. Each builder reads one field from
 * `values` and reports an edit to `change` as an object with just that field. Nothing is stored
 * here: the owner has to merge the change and pass the new `values` back.
 */
import type { ChangeEvent } from 'react';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';

export interface RecordEditing<Values> {
  values: Values;
  disabled: boolean;
  errors?: FieldErrors;
  change: (changed: Partial<Values>) => void;
}

/**
 * Leaves out fields of another type, so that a boolean field can't be passed to `text`. Without
 * `-?`, optional fields would add undefined to the names.
 */
type FieldNames<Values, Value> = {
  [Name in keyof Values]-?: NonNullable<Values[Name]> extends Value ? Name : never;
}[keyof Values] &
  string;

/** Returns functions that build the props for the fields of a record. */
export function createFieldPropBuilders<Values>({
  values,
  disabled,
  errors = {},
  change,
}: RecordEditing<Values>) {
  const set = (name: string, value: unknown) => change({ [name]: value } as Partial<Values>);
  const textFieldProps = (name: keyof Values & string, whenEmpty: string | null, help?: string) => ({
    fullWidth: true,
    disabled,
    error: Boolean(errors[name]),
    helperText: errors[name] ?? help,
    value: values[name] ?? '',
    // Clearing a `text` field reports '', clearing an `optionalText` field reports null.
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      set(name, target.value || whenEmpty),
  });
  return {
    /** For a text field or select. */
    text: (name: FieldNames<Values, string>, help?: string) => textFieldProps(name, '', help),
    optionalText: (name: FieldNames<Values, string>) => textFieldProps(name, null),
    /** For a `SwitchWithHelp`. */
    flag: (name: FieldNames<Values, boolean>) => ({
      disabled,
      value: Boolean(values[name]),
      onChange: (isOn: boolean) => set(name, isOn),
    }),
    /** For a `NumberField`. If it is emptied, the value is `whenEmpty`. */
    number: (name: FieldNames<Values, number>, whenEmpty: number | null) => ({
      disabled,
      error: errors[name],
      value: values[name] as number | null | undefined,
      // `??` keeps a typed 0. Only null, from an emptied field, becomes `whenEmpty`.
      onChange: (number: number | null) => set(name, number ?? whenEmpty),
    }),
  };
}
