import { TextField, type TextFieldProps } from '@mui/material';
import { type ChangeEvent, type KeyboardEvent, type SyntheticEvent, useRef, useState } from 'react';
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
 * Date field that takes the date as it is typed, completes a year of two digits when the user leaves it, and reports half
 * a date, which browsers return as an empty text.
 */
export function DateField({ withTime = false, slotProps, onChange, onBlur, ...field }: DateFieldProps) {
  const [isLeftIncomplete, setIsLeftIncomplete] = useState(false);
  const isIncomplete = isLeftIncomplete && !field.value;
  const input = useRef<HTMLInputElement>(null);
  /** Keys of the date, as `parseTypedDate` reads them: Chromium takes 5/1/2027 for 05/12/0027. */
  const typed = useRef('');
  /** Year of the date over which the user types: after a click on the year, Chromium takes 5/2 for the year 52. */
  const replacedYear = useRef('');

  function enterDate(event: SyntheticEvent, date: string) {
    if (!input.current || date === input.current.value) return;
    input.current.value = date;
    onChange?.({ ...event, target: input.current } as ChangeEvent<HTMLInputElement>);
  }

  /** Enters the typed date before a key or click changes it, so that corrections and the calendar start from it. */
  function enterTypedDate(event: SyntheticEvent) {
    // while a part of the date was empty, no key could tell its year
    const year = replacedYear.current || input.current?.value.slice(0, 4);
    const date = !withTime && isDayFirst() && parseTypedDate(typed.current, year);
    typed.current = '';
    replacedYear.current = '';
    if (date) enterDate(event, date);
  }

  function finishTyping(event: SyntheticEvent) {
    enterTypedDate(event);
    const { value = '', validity } = input.current ?? {};
    // a single digit is the beginning of a year
    enterDate(
      event,
      value.replace(/^00([1-9]\d)/, (_, digits) => completeYear(digits)),
    );
    setIsLeftIncomplete(validity?.badInput === true);
  }

  function onKeyDown(event: KeyboardEvent) {
    const { key, shiftKey, target } = event;
    if (target !== input.current) return;
    replacedYear.current ||= input.current.value.slice(0, 4);
    if (/^[\d/.,:h-]$/.test(key)) typed.current += key;
    else if (key === 'Tab' && !shiftKey && !parseTypedDate(typed.current)) typed.current += ' ';
    else if (key === 'Backspace' || key === 'Delete') typed.current += '\b';
    // Enter submits a form without leaving the field
    else if (key === 'Enter') finishTyping(event);
    // modifier keys are ignored, as some keyboards need one for the slash
    else if (!['Shift', 'Alt', 'AltGraph', 'Control'].includes(key)) enterTypedDate(event);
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
        // corrects the date as soon as its year is complete
        if (/\D\d{4}$/.test(typed.current) && parseTypedDate(typed.current)) enterTypedDate(event);
      }}
      onBlur={(event) => {
        onBlur?.(event);
        runBeforeClick(() => finishTyping(event));
      }}
      inputRef={input}
      // on `pointerdown`, the new value would keep the click from reaching the part of the date under the pointer
      onPointerUp={enterTypedDate}
      onKeyDown={onKeyDown}
      slotProps={{
        ...slotProps,
        inputLabel: { shrink: true },
        htmlInput: { ...slotProps?.htmlInput, max: withTime ? `${LAST_DAY}T23:59` : LAST_DAY },
      }}
    />
  );
}
