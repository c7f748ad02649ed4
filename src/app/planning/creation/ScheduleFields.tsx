import { Stack, TextField } from '@mui/material';
import type { SyntheticEvent } from 'react';
import { todayInSaoPaulo } from '../../../text/time/dates';
import { DateField } from '../../core/widgets/forms/fields/DateField';
import { type Schedule, validateSchedule } from './schedule';

interface ScheduleFieldsProps {
  schedule: Schedule;
  onChange: (changed: Partial<Schedule>) => void;
  disabled: boolean;
}

/** Shows errors at once, as the chosen time may pass while the user fills in the other fields. */
export function ScheduleFields({ schedule, onChange, disabled }: ScheduleFieldsProps) {
  const errors = disabled ? { scheduledDate: '', scheduledTime: '' } : validateSchedule(schedule);
  // browsers fire no change event for an incomplete time, so the field is also read on blur
  const field = (name: 'scheduledDate' | 'scheduledTime', read: (input: HTMLInputElement) => void) => ({
    disabled,
    value: schedule[name],
    error: errors[name] !== '',
    helperText: errors[name],
    onChange: ({ target }: SyntheticEvent) => read(target as HTMLInputElement),
    onBlur: ({ target }: SyntheticEvent) => read(target as HTMLInputElement),
    'data-form-field': name,
    // fixed width: an error below one field must not move the other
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
