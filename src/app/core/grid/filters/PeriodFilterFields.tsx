/*
 * Edits a period as a pair of strings, start first. Each field reports the whole pair, with the
 * other end unchanged.
 */
import { Stack, TextField, Typography } from '@mui/material';
import { useId } from 'react';
import { type PeriodFilter, periodError } from './filterDefinitions';

interface PeriodFilterFieldsProps {
  filter: PeriodFilter;
  value: string[];
  onChange: (value: string[]) => void;
}

export function PeriodFilterFields({ filter, value, onChange }: PeriodFilterFieldsProps) {
  const titleId = useId();
  // A missing end counts as '', so an empty array gives two empty fields.
  const [from = '', to = ''] = value;
  const error = periodError(filter, value);
  // An error marks both fields, but its text appears only below the second. Labels stay shrunk
  // because browsers show a date pattern even in an empty date field.
  const common = {
    fullWidth: true,
    size: 'small',
    type: filter.withTime ? 'datetime-local' : 'date',
    error: error !== '',
    slotProps: { inputLabel: { shrink: true } },
  } as const;
  return (
    <Stack role="group" aria-labelledby={titleId} spacing={1.5}>
      <Typography id={titleId} variant="subtitle2">
        {filter.label}
      </Typography>
      <TextField
        {...common}
        label="De"
        value={from}
        onChange={({ target }) => onChange([target.value, to])}
      />
      <TextField
        {...common}
        label="Até"
        value={to}
        helperText={error}
        onChange={({ target }) => onChange([from, target.value])}
      />
    </Stack>
  );
}
