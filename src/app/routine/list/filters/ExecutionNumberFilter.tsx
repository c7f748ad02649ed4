import { TextField } from '@mui/material';
import { type KeyboardEvent, useEffect, useEffectEvent, useState } from 'react';
import { isExecutionNumberFilterValid } from '../../../../form/executionLists/executionFilters';

interface ExecutionNumberFilterProps {
  label: string;
  value: string;
  onChange: (text: string) => void;
}

const DEBOUNCE_MS = 300;

/** Filters the list by an execution's number. Invalid input is ignored. */
export function ExecutionNumberFilter({ label, value, onChange }: ExecutionNumberFilterProps) {
  const [typed, setTyped] = useState(value);
  const isValid = isExecutionNumberFilterValid(typed);

  function apply() {
    if (isValid && typed.trim() !== value) onChange(typed.trim());
  }

  const applyAfterPause = useEffectEvent(apply);
  // biome-ignore lint/correctness/useExhaustiveDependencies: every keystroke restarts the debounce
  useEffect(() => {
    const timer = setTimeout(() => applyAfterPause(), DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [typed]);

  function onKeyDown(event: KeyboardEvent) {
    if (event.key === 'Enter') apply();
    if (event.key !== 'Escape' || !typed) return;
    // Escape first clears the field, and closes the drawer when pressed again
    event.stopPropagation();
    setTyped('');
    onChange('');
  }

  return (
    <TextField
      size="small"
      autoComplete="off"
      data-testid="routine-filter-number"
      label={label}
      value={typed}
      error={!isValid}
      helperText={
        isValid ? 'Aceita 128, 000128, ID 000128 ou #128' : 'Informe um número de identificação válido.'
      }
      onChange={({ target }) => setTyped(target.value)}
      onKeyDown={onKeyDown}
      // applies the number even if the drawer closes before the debounce ends
      onBlur={apply}
    />
  );
}
