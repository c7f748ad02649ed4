import { TextField, type TextFieldProps } from '@mui/material';
import { type ChangeEvent, type SyntheticEvent, useRef, useState } from 'react';
import { completeYear, parseTypedDate } from '../../../../../text/time/dates';
import { runBeforeClick } from '../../../presses/runBeforeClick';

/**
 * Latest date that can be entered. Browsers also accept years of five or six digits, which neither the server nor this
 * program can read.
 */
export const LAST_DAY = '9999-12-31';

interface DateFieldProps extends Omit<TextFieldProps, 'type' | 'variant'> {
  withTime?: boolean;
}

const isDayFirst = () => new Date(2001, 0, 31).toLocaleDateString().startsWith('31');

/**
 * Date field that completes a year of two digits when the user leaves it, and reports half a date, which browsers return
 * as an empty text.
 */
export function DateField({ withTime = false, slotProps, onChange, onBlur, ...field }: DateFieldProps) {
  const [isLeftIncomplete, setIsLeftIncomplete] = useState(false);
  const isIncomplete = isLeftIncomplete && !field.value;
  /** Keys pressed since the field was entered or clicked: Chromium takes 5/1/2027 for 05/12/0027. */
  const keys = useRef('');
  const forgetKeys = () => {
    keys.current = '';
  };

  function finishTyping(event: SyntheticEvent) {
    const input = event.target as HTMLInputElement;
    const typed = !withTime && isDayFirst() ? parseTypedDate(keys.current) : null;
    // a single digit is the beginning of a year
    const date = typed ?? input.value.replace(/^00([1-9]\d)/, (_, digits) => completeYear(digits));
    if (date !== input.value) {
      input.value = date;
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
      onFocus={forgetKeys}
      onPointerDown={forgetKeys}
      onKeyDown={(event) => {
        // Enter submits a form without leaving the field
        if (event.key === 'Enter') finishTyping(event);
        // any other key corrects the date; Alt and Control are needed for the slash of some keyboards
        if (!/^(Tab|Alt|Control)/.test(event.key)) keys.current += event.key;
      }}
      slotProps={{
        ...slotProps,
        inputLabel: { shrink: true },
        htmlInput: { ...slotProps?.htmlInput, max: withTime ? `${LAST_DAY}T23:59` : LAST_DAY },
      }}
    />
  );
}
