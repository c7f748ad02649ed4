import type { ChangeEvent } from 'react';
import type { FieldErrors } from '../../../core/widgets/forms/focusFormField';

export interface Editing<Values> {
  values: Values;
  disabled: boolean;
  errors?: FieldErrors;
  change: (changed: Partial<Values>) => void;
}

type NamesOf<Values, Value> = {
  [Name in keyof Values]-?: NonNullable<Values[Name]> extends Value ? Name : never;
}[keyof Values] &
  string;

/** Returns functions that build the props for the fields of a record. */
export function recordFields<Values>({ values, disabled, errors = {}, change }: Editing<Values>) {
  const set = (name: string, value: unknown) => change({ [name]: value } as Partial<Values>);
  const typed = (name: keyof Values & string, whenEmpty: string | null, help?: string) => ({
    fullWidth: true,
    disabled,
    error: Boolean(errors[name]),
    helperText: errors[name] ?? help,
    value: values[name] ?? '',
    onChange: ({ target }: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) =>
      set(name, target.value || whenEmpty),
  });
  return {
    /** For a text field or select. */
    text: (name: NamesOf<Values, string>, help?: string) => typed(name, '', help),
    optionalText: (name: NamesOf<Values, string>) => typed(name, null),
    /** For a `SwitchWithHelp`. */
    flag: (name: NamesOf<Values, boolean>) => ({
      disabled,
      value: Boolean(values[name]),
      onChange: (isOn: boolean) => set(name, isOn),
    }),
    /** For a `NumberField`. If it is emptied, the value is `whenEmpty`. */
    number: (name: NamesOf<Values, number>, whenEmpty: number | null) => ({
      disabled,
      error: errors[name],
      value: values[name] as number | null | undefined,
      onChange: (number: number | null) => set(name, number ?? whenEmpty),
    }),
  };
}
