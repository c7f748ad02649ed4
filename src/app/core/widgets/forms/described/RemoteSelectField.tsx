import { MenuItem, TextField } from '@mui/material';
import { skipToken, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../../client/apiClient';
import { errorText } from '../../../../../client/errors';
import { dataOf } from '../../../../../client/responses';
import { type Description, derived, id, list, record, text } from '../../../../../text/data/door';
import type { FieldOption, FormFieldDescriptor, OptionSource } from './formFields';

/** Which of their members make an option of the server's rows. */
const sourceOption = ({ valueKey = 'id', labelKey = 'nome' }: OptionSource): Description<FieldOption> =>
  derived(record({ [valueKey]: id, [labelKey]: text() }), (row) => ({
    value: row[valueKey] ?? '',
    label: row[labelKey] ?? '',
  }));

interface RemoteSelectFieldProps {
  field: FormFieldDescriptor;
  value: unknown;
  onChange: (value: string | string[]) => void;
  error?: string;
}

/** A choice among fixed options and, when the field names a source, those that the server lists. */
export function RemoteSelectField({ field, value, onChange, error }: RemoteSelectFieldProps) {
  const { source, options = [] } = field;
  const multiple = field.type === 'multiselect';
  const remote = useQuery({
    queryKey: ['source', source],
    queryFn: source
      ? ({ signal }) => dataOf(ApiClient.get(source.endpoint, { signal }), list(sourceOption(source)))
      : skipToken,
  });
  const choices = [...options, ...(remote.data ?? [])];
  const known = choices.some((choice) => choice.value === value);
  const shown = multiple ? (Array.isArray(value) ? value : []) : known ? value : '';

  return (
    <TextField
      select
      fullWidth
      label={field.label}
      required={field.required}
      disabled={field.disabled}
      error={Boolean(error) || remote.isError}
      helperText={error || (remote.isError ? errorText(remote.error) : field.helperText)}
      value={shown}
      onChange={(event) => onChange(event.target.value)}
      slotProps={{ select: { multiple } }}
    >
      {choices.map((choice) => (
        <MenuItem key={choice.value} value={choice.value}>
          {choice.label}
        </MenuItem>
      ))}
    </TextField>
  );
}
