/*
 * Edits a start and an end date, each optional, and reports them as a pair. What is typed lives in
 * local state, so that an unfinished or reversed period can stay visible without reaching the
 * list's filters.
 */
import { Stack, Typography } from '@mui/material';
import { useId, useState } from 'react';
import { isIsoDate } from '../../../../text/time/dates';
import { DateField } from '../../../core/widgets/forms/fields/DateField';
import { isValidPeriod } from './tabFilters';

interface ScheduledPeriodFilterProps {
  from: string;
  to: string;
  onChange: (from: string, to: string) => void;
}

export function ScheduledPeriodFilter({ from, to, onChange }: ScheduledPeriodFilterProps) {
  const titleId = useId();
  // The props give just the starting values. Later changes to them don't reach the fields unless
  // the component is remounted.
  const [typed, setTyped] = useState({ from, to });
  const isInOrder = isValidPeriod(typed.from, typed.to);

  function change(changes: Partial<typeof typed>) {
    const next = { ...typed, ...changes };
    setTyped(next);
    // An empty day passes, as it means no limit on that side.
    const areDates = [next.from, next.to].every((day) => !day || isIsoDate(day));
    // From 2024-05-10 to 2024-05-09 is not reported: the error appears and the last reported
    // period stays in force.
    if (areDates && isValidPeriod(next.from, next.to)) onChange(next.from, next.to);
  }

  const common = { fullWidth: true, size: 'small' } as const;
  return (
    <Stack role="group" aria-labelledby={titleId} spacing={1.5}>
      <Typography id={titleId} variant="subtitle2">
        Data programada
      </Typography>
      <DateField
        {...common}
        label="De"
        data-testid="routine-filter-date-from"
        value={typed.from}
        onChange={(day) => change({ from: day })}
      />
      <DateField
        {...common}
        label="Até"
        data-testid="routine-filter-date-to"
        value={typed.to}
        error={!isInOrder}
        helperText={isInOrder ? undefined : 'Data final anterior à inicial.'}
        onChange={(day) => change({ to: day })}
      />
    </Stack>
  );
}
