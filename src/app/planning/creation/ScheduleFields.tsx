import { Stack, TextField } from '@mui/material';
import type { SyntheticEvent } from 'react';
import { todayInSaoPaulo } from '../../../text/time/dates';
import { runBeforeClick } from '../../core/presses/runBeforeClick';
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
  const field = (name: 'scheduledDate' | 'scheduledTime') => ({
    disabled,
    value: schedule[name],
    error: errors[name] !== '',
    helperText: errors[name],
    'data-form-field': name,
    // fixed width: an error below one field must not move the other
    sx: { width: { sm: 200 } },
  });
  const readTime = ({ target }: SyntheticEvent) => {
    const { value, validity } = target as HTMLInputElement;
    onChange({ scheduledTime: value, isTimeUnreadable: validity.badInput });
  };
  return (
    <Stack direction={{ xs: 'column', sm: 'row' }} spacing={2}>
      <DateField
        {...field('scheduledDate')}
        required
        label="Data"
        min={todayInSaoPaulo()}
        onChange={(scheduledDate, isUnreadable) =>
          onChange({ scheduledDate, isDateUnreadable: isUnreadable && !scheduledDate })
        }
      />
      <TextField
        {...field('scheduledTime')}
        type="time"
        label="Hora"
        onChange={readTime}
        // browsers fire no change event for an incomplete time; its error would move the pressed button away
        onBlur={(event) => runBeforeClick(() => readTime(event))}
        slotProps={{ inputLabel: { shrink: true } }}
      />
    </Stack>
  );
}
