/*
 * Shows a select whose choices are the field's fixed options followed by the rows of its `source`.
 * The rows are loaded by a query and converted to options by a schema built from the source's
 * keys. A failed load is reported at the field itself, where the fixed options can still be
 * chosen.
 */
import { MenuItem, TextField } from '@mui/material';
import { skipToken, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../../client/apiClient';
import { errorText } from '../../../../../client/errors';
import { responseData } from '../../../../../client/responses';
import { id, list, record, type Schema, text, transform } from '../../../../../text/data/schema';
import type { FieldOption, FormFieldDescriptor, OptionSource } from './formFields';

/** Schema that turns a row of the server into an option. */
const createOptionSchema = ({ valueKey = 'id', labelKey = 'nome' }: OptionSource): Schema<FieldOption> =>
  transform(record({ [valueKey]: id, [labelKey]: text() }), (row) => ({
    value: row[valueKey] ?? '',
    label: row[labelKey] ?? '',
  }));

interface RemoteSelectFieldProps {
  field: FormFieldDescriptor;
  value: unknown;
  onChange: (value: string | string[]) => void;
  error?: string;
}

/** A select with fixed options and, if the field has a `source`, those that the server lists. */
export function RemoteSelectField({ field, value, onChange, error }: RemoteSelectFieldProps) {
  const { source, options = [] } = field;
  const multiple = field.type === 'multiselect';
  // The key holds the source's content, so fields with equal sources share one cached result.
  // Without a source, `skipToken` keeps the query from running.
  const remote = useQuery({
    queryKey: ['source', source],
    queryFn: source
      ? ({ signal }) =>
          responseData(ApiClient.get(source.endpoint, { signal }), list(createOptionSchema(source)))
      : skipToken,
  });
  const choices = [...options, ...(remote.data ?? [])];
  const known = choices.some((choice) => choice.value === value);
  // A single value without a matching option is shown as empty, as the select has no item for it.
  // With '7' held and the list still loading, the field looks empty, then shows the label once the
  // row arrives. The form's value stays '7' throughout, since `onChange` isn't called.
  const shown = multiple ? (Array.isArray(value) ? value : []) : known ? value : '';

  // The field's own error takes precedence over the message of a failed load, which in turn
  // replaces the helper text.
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
