import type { FieldOption } from '../../../../core/widgets/forms/formFields';
import { SearchableSelect } from '../../../../core/widgets/forms/SearchableSelect';

interface RecordFieldProps {
  name: string;
  label: string;
  options: FieldOption[];
  value: string | undefined;
  error?: string;
  help?: string;
  disabled?: boolean;
  /** What the list says when it has nothing to offer. */
  emptyText?: string;
  onChange: (id: string) => void;
}

/** One of the Portal's or the form's records, of which there may be hundreds. */
export function RecordField({ name, value = '', error, help, ...field }: RecordFieldProps) {
  return (
    <div data-form-field={name}>
      <SearchableSelect {...field} value={value} error={Boolean(error)} helperText={error || help} />
    </div>
  );
}
