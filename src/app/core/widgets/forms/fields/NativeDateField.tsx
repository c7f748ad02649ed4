import { TextField } from '@mui/material';
import { type KeyboardEvent, useRef, useState } from 'react';
import { completeYear, isValidIsoDate } from '../../../../../text/time/dates';
import { runBeforeClick } from '../../../presses/runBeforeClick';
import { type DateFieldProps, LAST_DAY, UNREADABLE_DATE } from './dateFieldProps';

/** The browser's own date field. Completes a year of two digits when the user leaves it, and reports half a date. */
export function NativeDateField(props: DateFieldProps & { withTime: boolean }) {
  const { withTime, value, onChange, onEntered, min, htmlInput, endButton, ...field } = props;
  /** Set while the field holds half a date, which is an error only after the user has left it. */
  const [halfDate, setHalfDate] = useState<'typing' | 'left' | null>(null);
  const isIncomplete = halfDate === 'left' && !value;
  const input = useRef<HTMLInputElement>(null);

  function report(date: string, isUnreadable: boolean) {
    onChange(date, isUnreadable);
    // while a year is typed, the field holds one like 0002
    if (date ? isValidIsoDate(date) : !isUnreadable) onEntered?.(date);
  }

  function finishTyping() {
    if (!input.current) return;
    const { value: typed, validity } = input.current;
    // a single digit is the beginning of a year
    const date = typed.replace(/^00([1-9]\d)/, (_, digits) => completeYear(digits));
    // browsers fire no change event for half a date in an empty field, nor when it is deleted
    if (date !== value || validity.badInput || halfDate) report(date, validity.badInput);
    setHalfDate(validity.badInput ? 'left' : null);
  }

  return (
    <TextField
      {...field}
      type={withTime ? 'datetime-local' : 'date'}
      value={value}
      error={field.error || isIncomplete}
      helperText={field.helperText || (isIncomplete && UNREADABLE_DATE)}
      onChange={({ target }) => {
        const { validity } = target as HTMLInputElement;
        setHalfDate(validity.badInput ? 'typing' : null);
        // ignores dates after `max`, which some browsers accept
        if (!validity.rangeOverflow) report(target.value, validity.badInput);
      }}
      onBlur={() => runBeforeClick(finishTyping)}
      inputRef={input}
      slotProps={{
        inputLabel: { shrink: true },
        htmlInput: {
          ...htmlInput,
          min,
          max: withTime ? `${LAST_DAY}T23:59` : LAST_DAY,
          // Enter submits a form without leaving the field
          onKeyDown: ({ key }: KeyboardEvent) => key === 'Enter' && finishTyping(),
        },
        input: { endAdornment: endButton },
      }}
    />
  );
}
