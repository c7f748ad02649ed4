import { TextField, type TextFieldProps } from '@mui/material';
import { type InputHTMLAttributes, type KeyboardEvent, type ReactNode, useRef, useState } from 'react';
import { completeYear, isValidIsoDate } from '../../../../../text/time/dates';
import { runBeforeClick } from '../../../presses/runBeforeClick';

/**
 * Latest date that can be entered. Browsers also accept years of five or six digits, which neither the server nor this
 * program can read.
 */
export const LAST_DAY = '9999-12-31';

export const UNREADABLE_DATE = 'Informe uma data válida.';

export interface DateFieldProps
  extends Omit<TextFieldProps, 'type' | 'variant' | 'value' | 'onChange' | 'slotProps'> {
  /** YYYY-MM-DD, with `withTime` also the time after a T; empty for no date. */
  value: string;
  /**
   * Gets an empty text if the field is empty or unreadable. While the user types, an unreadable text comes with the date
   * from before.
   */
  onChange: (date: string, isUnreadable: boolean) => void;
  /** Called after a choice in the calendar, and after typing when the user leaves the field or presses Enter. */
  onEntered?: (date: string) => void;
  /** Earliest day that the calendar offers. */
  min?: string;
  htmlInput?: InputHTMLAttributes<HTMLInputElement>;
  /** A button at the end of the field. */
  endButton?: ReactNode;
}

/** The browser's own date field. Completes a year of two digits when the user leaves it, and reports half a date. */
export function NativeDateField(props: DateFieldProps & { withTime: boolean }) {
  const { withTime, value, onChange, onEntered, min, htmlInput, endButton, ...field } = props;
  /** Whether the field holds half a date, which is an error only after the user has left it. */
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
