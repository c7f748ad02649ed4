import { MenuItem, TextField } from '@mui/material';
import { skipToken, useQuery } from '@tanstack/react-query';
import { dataOf } from '../../../../../client/answers';
import { ApiClient } from '../../../../../client/apiClient';
import { errorText } from '../../../../../client/errors';
import type { FieldOption, FormFieldDescriptor, OptionSource } from './formFields';

type Row = Record<string, unknown>;

function sourceOption(row: Row, { valueKey = 'id', labelKey = 'nome' }: OptionSource): FieldOption {
  return { value: String(row[valueKey]), label: String(row[labelKey]) };
}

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
    queryKey: ['source', source?.endpoint],
    queryFn: source ? ({ signal }) => dataOf<Row[]>(ApiClient.get(source.endpoint, { signal })) : skipToken,
  });
  const remoteOptions = source && remote.data?.map((row) => sourceOption(row, source));
  const choices = [...options, ...(remoteOptions ?? [])];
  // records may hold ids as numbers
  const known = choices.some((choice) => choice.value === String(value));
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
