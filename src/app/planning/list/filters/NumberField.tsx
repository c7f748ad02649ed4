/*
 * A text field for the execution number: typing only changes the filter's value, while Enter
 * starts the lookup with what has been typed.
 */
import { TextField } from '@mui/material';
import type { KeyboardEvent } from 'react';
import type { ExecutionFiltering } from './useExecutionFilters';

/** Finds one execution by its number, however people write it. */
export function NumberField({ filters }: { filters: ExecutionFiltering }) {
  const { definitions, values, words, change, findNumber } = filters;
  const typed = values.numero_execucao;

  function react(event: KeyboardEvent) {
    if (event.key === 'Enter') findNumber(typed);
    // Escape in an empty field goes on to the drawer. With text in it, the key is stopped here and
    // the lookup runs with an empty number, which undoes the last one.
    if (event.key !== 'Escape' || !typed) return;
    // the drawer closes with the next one
    event.stopPropagation();
    findNumber('');
  }

  return (
    <TextField
      size="small"
      autoComplete="off"
      label={definitions.numero_execucao.label}
      value={typed}
      error={words.advancedError !== ''}
      helperText={words.advancedError || 'Aceita 128, 000128, ID 000128 ou #128'}
      onChange={({ target }) => change({ numero_execucao: target.value })}
      onKeyDown={react}
    />
  );
}
