import { TextField } from '@mui/material';
import type { KeyboardEvent } from 'react';
import type { ExecutionSearch } from './useExecutionSearch';

interface ExecutionNumberFieldProps {
  label: string;
  value: string;
  onChange: (typed: string) => void;
  search: ExecutionSearch;
}

/** Search field for an execution's number, in any usual notation such as 128, 000128 or #128. */
export function ExecutionNumberField({ label, value, onChange, search }: ExecutionNumberFieldProps) {
  const { words, searchNumberNow } = search;

  function handleKeyDown(event: KeyboardEvent) {
    if (event.key === 'Enter') searchNumberNow(value);
    if (event.key !== 'Escape' || !value) return;
    // Escape first clears the field: only a second press closes the drawer
    event.stopPropagation();
    searchNumberNow('');
  }

  return (
    <TextField
      size="small"
      autoComplete="off"
      label={label}
      value={value}
      error={words.advancedError !== ''}
      helperText={words.advancedError || 'Aceita 128, 000128, ID 000128 ou #128'}
      onChange={({ target }) => onChange(target.value)}
      onKeyDown={handleKeyDown}
    />
  );
}
