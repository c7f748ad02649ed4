import { TextField, type TextFieldProps } from '@mui/material';
import { type ChangeEvent, type SyntheticEvent, useState } from 'react';
import { runBeforeClick } from '../../../presses/runBeforeClick';

/**
 * Latest date that can be entered. Browsers also accept years of five or six digits, which neither the server nor this
 * program can read.
 */
export const LAST_DAY = '9999-12-31';

interface DateFieldProps extends Omit<TextFieldProps, 'type' | 'variant'> {
  withTime?: boolean;
}

/**
 * Date field that completes a year of two digits when the user leaves it, and reports half a date, which browsers return
 * as an empty text.
 */
export function DateField({ withTime = false, slotProps, onChange, onBlur, ...field }: DateFieldProps) {
  const [isLeftIncomplete, setIsLeftIncomplete] = useState(false);
  const isIncomplete = isLeftIncomplete && !field.value;

  function finishTyping(event: SyntheticEvent) {
    const input = event.target as HTMLInputElement;
    // a single digit is the beginning of a year
    if (/^00[1-9]/.test(input.value)) {
      input.value = input.value.replace('00', '20');
      onChange?.(event as ChangeEvent<HTMLInputElement>);
    }
    setIsLeftIncomplete(input.validity.badInput);
  }

  return (
    <TextField
      {...field}
      type={withTime ? 'datetime-local' : 'date'}
      error={field.error || isIncomplete}
      helperText={field.helperText || (isIncomplete && 'Informe uma data válida.')}
      onChange={(event) => {
        setIsLeftIncomplete(false);
        // ignores dates after `max`, which some browsers accept
        if (!event.target.validity.rangeOverflow) onChange?.(event);
      }}
      onBlur={(event) => {
        onBlur?.(event);
        runBeforeClick(() => finishTyping(event));
      }}
      // Enter submits a form without leaving the field
      onKeyDown={(event) => event.key === 'Enter' && finishTyping(event)}
      slotProps={{
        ...slotProps,
        inputLabel: { shrink: true },
        htmlInput: { ...slotProps?.htmlInput, max: withTime ? `${LAST_DAY}T23:59` : LAST_DAY },
      }}
    />
  );
}
