import { Stack, TextField } from '@mui/material';
import type { SyntheticEvent } from 'react';
import { todayInSaoPaulo } from '../../../text/time/dates';
import { DateField } from '../../core/widgets/forms/fields/DateField';
import { type Schedule, scheduleErrors } from './schedule';

interface ScheduleFieldsProps {
  schedule: Schedule;
  onChange: (changed: Partial<Schedule>) => void;
  disabled: boolean;
}

/** What is wrong shows at once: the time may also pass while somebody fills in the rest. */
export function ScheduleFields({ schedule, onChange, disabled }: ScheduleFieldsProps) {
  const errors = disabled ? { scheduledDate: '', scheduledTime: '' } : scheduleErrors(schedule);
  // half a time is no change to a browser, so the field is read once more when it is left
  const field = (name: 'scheduledDate' | 'scheduledTime', read: (input: HTMLInputElement) => void) => ({
    disabled,
    value: schedule[name],
    error: errors[name] !== '',
    helperText: errors[name],
    onChange: ({ target }: SyntheticEvent) => read(target as HTMLInputElement),
    onBlur: ({ target }: SyntheticEvent) => read(target as HTMLInputElement),
    'data-form-field': name,
    // what is said below one must not push the other aside
    sx: { width: { sm: 200 } },
  });
  return (
    <Stack direction={{ xs: 'column', sm: 'row' }} spacing={2}>
      <DateField
        required
        label="Data"
        {...field('scheduledDate', ({ value, validity }) =>
          onChange({ scheduledDate: value, isDateUnreadable: validity.badInput }),
        )}
        slotProps={{ htmlInput: { min: todayInSaoPaulo() } }}
      />
      <TextField
        type="time"
        label="Hora"
        {...field('scheduledTime', ({ value, validity }) =>
          onChange({ scheduledTime: value, isTimeUnreadable: validity.badInput }),
        )}
        slotProps={{ inputLabel: { shrink: true } }}
      />
    </Stack>
  );
}
