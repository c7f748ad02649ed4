/*
 * Renders a dialog form from a list of field descriptions and holds what the user types until it
 * is saved. The editor exists only while the dialog is open and starts from the record or, for a
 * new one, from the fields alone. Each control reports its change to the editor, which stores the
 * value and clears that field's error. `EditorDialog` gets the check and the save as callbacks,
 * both limited to the fields shown.
 */
import { FormControlLabel, Switch, TextField } from '@mui/material';
import { useState } from 'react';
import { EditorDialog } from '../dialogs/EditorDialog';
import { firstInvalidField } from './focusFormField';
import {
  type FormFieldDescriptor,
  type FormValues,
  formErrors,
  initialFormValues,
  savedFormValues,
  visibleFormFields,
} from './formFields';
import { isFormDirty } from './formState';
import { RemoteSelectField } from './RemoteSelectField';

interface FormDialogEditorProps {
  title: string;
  fields: FormFieldDescriptor[];
  /** The record to edit; null creates one. */
  initial: FormValues | null;
  onClose: () => void;
  /** A returned promise keeps the form busy until it settles. */
  onSave: (values: FormValues) => unknown;
  /** For any other work that the form has to wait for. */
  busy?: boolean;
}

/** A form made of field descriptions. Every opening starts from fresh values. */
export function FormDialog({ open, ...editor }: FormDialogEditorProps & { open: boolean }) {
  // Closing unmounts the editor and so discards its values and errors; if it stayed mounted, the
  // next opening would show the old input.
  return open && <FormDialogEditor {...editor} />;
}

function FormDialogEditor({ title, fields, initial, busy, onClose, onSave }: FormDialogEditorProps) {
  const shownFields = visibleFormFields(fields, initial === null);
  // Computed once on mounting, as the fixed baseline for `dirty`: another `initial` passed while
  // the form is open changes neither this nor the typed values.
  const [initialValues] = useState(() => initialFormValues(shownFields, initial));
  const [values, setValues] = useState(initialValues);
  const [errors, setErrors] = useState<Record<string, string>>({});

  function change(name: string, value: unknown) {
    setValues((current) => ({ ...current, [name]: value }));
    // Only the changed field loses its message; the others keep theirs until they are changed too
    // or `validate` runs again.
    setErrors(({ [name]: _corrected, ...others }) => others);
  }

  function validate() {
    const found = formErrors(shownFields, values);
    // The new state can be read only in the next render, so the result below is taken from
    // `found`, not from `errors`.
    setErrors(found);
    return firstInvalidField(
      shownFields.map((field) => field.name),
      found,
    );
  }

  return (
    <EditorDialog
      title={title}
      busy={busy}
      dirty={isFormDirty(initialValues, values)}
      validate={validate}
      onSave={() => onSave(savedFormValues(shownFields, values))}
      onClose={onClose}
    >
      {shownFields.map((field, index) => (
        <div key={field.name} data-form-field={field.name}>
          <FormFieldControl
            field={field}
            value={values[field.name]}
            error={errors[field.name]}
            autoFocus={index === 0}
            onChange={(value) => change(field.name, value)}
          />
        </div>
      ))}
    </EditorDialog>
  );
}

interface FormFieldControlProps {
  field: FormFieldDescriptor;
  value: unknown;
  error?: string;
  autoFocus: boolean;
  onChange: (value: unknown) => void;
}

function FormFieldControl({ field, value, error, autoFocus, onChange }: FormFieldControlProps) {
  const { type = 'text', label, required, disabled, helperText } = field;
  if (type === 'boolean') {
    return (
      <FormControlLabel
        label={label}
        disabled={disabled}
        control={<Switch checked={Boolean(value)} onChange={(_event, checked) => onChange(checked)} />}
      />
    );
  }
  // A `source` makes even a `text` field a select; a boolean has already returned above.
  if (type === 'select' || type === 'multiselect' || field.source) {
    return <RemoteSelectField {...{ field, value, error, autoFocus, onChange }} />;
  }
  // Emptied text is held as null, and `value ?? ''` keeps the input controlled then. A date's
  // label is shrunk because the browser shows its date pattern even in an empty field, where the
  // label would cover it.
  return (
    <TextField
      fullWidth
      autoFocus={autoFocus}
      label={label}
      required={required}
      disabled={disabled}
      type={type === 'textarea' ? 'text' : type}
      multiline={type === 'textarea'}
      minRows={type === 'textarea' ? 3 : undefined}
      error={Boolean(error)}
      helperText={error || helperText}
      value={value ?? ''}
      onChange={({ target }) => onChange(type === 'number' ? Number(target.value) : target.value || null)}
      slotProps={{ inputLabel: type === 'date' ? { shrink: true } : undefined }}
    />
  );
}
