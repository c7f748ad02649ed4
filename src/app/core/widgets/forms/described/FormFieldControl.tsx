/*
 * Chooses the control for a described field and adapts its value in both directions. Blank or
 * missing values are turned into what the control can display, and typed text goes through
 * `parseTypedFieldValue` before it reaches the form. The number and text controls remember the
 * value they were mounted with, which decides what an emptied field holds.
 */
import { TextField } from '@mui/material';
import { useState } from 'react';
import { NumberField } from '../fields/NumberField';
import { SwitchWithHelp } from '../fields/SwitchWithHelp';
import { type FormFieldDescriptor, isBlankFieldValue, parseTypedFieldValue } from './formFields';
import { RemoteSelectField } from './RemoteSelectField';

interface FormFieldControlProps {
  field: FormFieldDescriptor;
  value: unknown;
  error?: string;
  onChange: (value: unknown) => void;
}

/** Renders the control for the type of a field. Forms with their own layout use it directly. */
export function FormFieldControl(props: FormFieldControlProps) {
  const { name, type, source } = props.field;
  const isChoice = type === 'select' || type === 'multiselect' || source !== undefined;
  const InputControl = type === 'number' ? NumberControl : TextControl;
  // Boolean comes first, then choices, then typed input: a `number` field with a `source` is a
  // select, but a `boolean` one stays a switch.
  const Control = type === 'boolean' ? SwitchField : isChoice ? RemoteSelectField : InputControl;
  return (
    <div data-form-field={name}>
      <Control {...props} />
    </div>
  );
}

function SwitchField({ field, value, error, onChange }: FormFieldControlProps) {
  const { label, disabled, helperText } = field;
  return (
    <SwitchWithHelp {...{ label, disabled, error, onChange }} value={Boolean(value)} caption={helperText} />
  );
}

function NumberControl({ field, value, error, onChange }: FormFieldControlProps) {
  const { label, required, disabled, helperText } = field;
  // Keeps the value of the first render, as `useState` ignores later ones. Remounting the control
  // would make the current value the initial one.
  const [initial] = useState(value);
  // An emptied field reports null, which is parsed as empty text: it gives back a blank initial
  // value, but 0 if the initial value was 5.
  return (
    <NumberField
      {...{ label, required, disabled, error }}
      caption={helperText}
      value={isBlankFieldValue(field, value) ? null : Number(value)}
      onChange={(number) => onChange(parseTypedFieldValue(field, String(number ?? ''), initial))}
    />
  );
}

function TextControl({ field, value, error, onChange }: FormFieldControlProps) {
  const { type = 'text', label, required, disabled, helperText } = field;
  // Needed to tell an untouched field from an emptied one: after typing and erasing, an initial ''
  // comes back as '', while an initial 'Sul' becomes null.
  const [initial] = useState(value);
  const isLong = type === 'textarea';
  return (
    <TextField
      fullWidth
      label={label}
      required={required}
      disabled={disabled}
      type={isLong ? 'text' : type}
      multiline={isLong}
      minRows={isLong ? 3 : undefined}
      error={Boolean(error)}
      helperText={error || helperText}
      value={value ?? ''}
      onChange={({ target }) => onChange(parseTypedFieldValue(field, target.value, initial))}
      slotProps={{ inputLabel: type === 'date' ? { shrink: true } : undefined }}
    />
  );
}
