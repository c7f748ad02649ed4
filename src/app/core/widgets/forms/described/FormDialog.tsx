import type { DialogProps } from '@mui/material';
import { useRecordForm } from '../../../saving/edits/useRecordForm';
import { EditorDialog } from '../../dialogs/EditorDialog';
import { FormFieldControl } from './FormFieldControl';
import {
  type FormFieldDescriptor,
  type FormValues,
  initialFormValues,
  toSavedFormValues,
  validateFormValues,
  visibleFormFields,
} from './formFields';

interface FormDialogEditorProps {
  title: string;
  fields: FormFieldDescriptor[];
  /** The record to edit; null creates one. */
  initial: FormValues | null;
  onClose: () => void;
  /**
   * A returned promise keeps the form busy until it settles. If it fails, the error appears at its field or as a
   * message.
   */
  onSave: (values: FormValues) => unknown;
  /** Whether the form must wait for other work than its own save. */
  busy?: boolean;
  maxWidth?: DialogProps['maxWidth'];
}

/** A form in a dialog, built from field descriptions. Each opening starts with fresh values. */
export function FormDialog({ open, ...editor }: FormDialogEditorProps & { open: boolean }) {
  return open && <FormDialogEditor {...editor} />;
}

function FormDialogEditor({ fields, initial, onSave, ...dialog }: FormDialogEditorProps) {
  const shownFields = visibleFormFields(fields, initial === null);
  const form = useRecordForm(initialFormValues(shownFields, initial), (values) =>
    validateFormValues(shownFields, values),
  );

  return (
    <EditorDialog {...dialog} {...form.editor((values) => onSave(toSavedFormValues(shownFields, values)))}>
      {shownFields.map((field) => (
        <FormFieldControl
          key={field.name}
          field={field}
          value={form.values[field.name]}
          error={form.errors[field.name]}
          onChange={(value) => form.change({ [field.name]: value })}
        />
      ))}
    </EditorDialog>
  );
}
