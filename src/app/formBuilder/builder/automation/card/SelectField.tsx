/*
 * Renders a labelled menu of fixed codes and their texts, with an optional placeholder and an
 * error that takes the place of the help text.
 */
import { MenuItem, TextField } from '@mui/material';

interface SelectFieldProps<Value extends string> {
  name: string;
  label: string;
  /** Text of each value, in the order of the menu. */
  choices: Partial<Record<Value, string>>;
  /**
   * Any string is accepted, since a stored code may be missing from the choices. Such a code is
   * shown as no selection, while the draft keeps it until the user picks another. Picked values do
   * fit Value, because the items are the keys of choices and the placeholder is disabled.
   */
  value: string | undefined;
  /** Shown while no value is selected. */
  placeholder?: string;
  error?: string;
  help?: string;
  disabled?: boolean;
  onChange: (value: Value) => void;
}

export function SelectField<Value extends string>(props: SelectFieldProps<Value>) {
  const { name, label, choices, value = '', placeholder, error, help, disabled, onChange } = props;
  return (
    <TextField
      select
      fullWidth
      data-form-field={name}
      label={label}
      disabled={disabled}
      error={Boolean(error)}
      helperText={error || help}
      value={Object.hasOwn(choices, value) ? value : ''}
      onChange={({ target }) => onChange(target.value as Value)}
      slotProps={placeholder ? { select: { displayEmpty: true }, inputLabel: { shrink: true } } : undefined}
    >
      {placeholder && (
        <MenuItem value="" disabled>
          {placeholder}
        </MenuItem>
      )}
      {Object.entries<string | undefined>(choices).map(([code, text]) => (
        <MenuItem key={code} value={code}>
          {text}
        </MenuItem>
      ))}
    </TextField>
  );
}
