import { InputAdornment, TextField } from '@mui/material';
import { type KeyboardEvent, type MouseEvent, useContext, useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { isoDateToBr, parseTypedDate, todayInSaoPaulo } from '../../../../../text/time/dates';
import { runBeforeClick } from '../../../presses/runBeforeClick';
import { InvalidFieldsContext } from '../invalidFields/InvalidFields';
import { CalendarButton } from './CalendarButton';
import { type DateFieldProps, UNREADABLE_DATE } from './dateFieldProps';

interface TypedText {
  text: string;
  /** Value of the field while it shows this text. Any other one comes from elsewhere, and replaces the text. */
  value: string;
  /** Value before the user began to type. */
  before: string;
  /** Whether the user has left the field, and the text is no date. */
  isRefused?: boolean;
}

/** Matches a year of two digits that may be the beginning of a longer one, as in 5/1/20 or 050120. */
const YEAR_MAY_GO_ON = /^(\d\d?\D\d\d?\D|\d{4})(19|20)$/;

/** Returns null while the text is no date. Without a year, the date is in the year of the former one. */
function readTypedText({ text, before }: Pick<TypedText, 'text' | 'before'>, isFinished: boolean) {
  const typed = text.trim();
  if (!isFinished && YEAR_MAY_GO_ON.test(typed)) return null;
  return typed && parseTypedDate(typed, (before || todayInSaoPaulo()).slice(0, 4));
}

/**
 * A text field for dates, day first. Reports a date with the key that completes it, so that the user can save at once.
 * While the text is no date, the former one stays; when the user leaves the field, the text is refused.
 */
export function TypedDateField(props: DateFieldProps) {
  const { value, onChange, onEntered, min, htmlInput, endButton, ...field } = props;
  const [typed, setTyped] = useState<TypedText | null>(null);
  // a date that comes from elsewhere, such as the calendar, replaces the text
  if (typed && typed.value !== value) setTyped(null);
  const isRefused = typed?.isRefused === true;
  const isUnread = typed !== null && readTypedText(typed, false) === null;
  const input = useRef<HTMLInputElement>(null);
  const hasFocus = useRef(false);

  const registerInvalidField = useContext(InvalidFieldsContext);
  useEffect(() => {
    if (!isUnread || !input.current) return;
    return registerInvalidField({ control: input.current, reset: () => setTyped(null) });
  }, [isUnread, registerInvalidField]);

  function type(text: string) {
    const before = typed ? typed.before : value;
    const date = readTypedText({ text, before }, false);
    setTyped({ text, value: date ?? before, before });
    onChange(date ?? before, date === null);
  }

  function finishTyping() {
    if (!typed || isRefused) return;
    const date = readTypedText(typed, true);
    setTyped(date === null ? { ...typed, value: '', isRefused: true } : null);
    const isReported = date === typed.value && !isUnread;
    // a second report could undo what another field has reported since, as after dragging a date there
    if (!isReported) onChange(date ?? '', date === null);
    if (date !== null) onEntered?.(date);
  }

  /** Selects the whole text at the click that enters the field, and the refused text at each click. */
  function selectByClick(event: MouseEvent) {
    if (document.activeElement === input.current && !isRefused) return;
    // the click would set the cursor
    event.preventDefault();
    input.current?.focus();
    input.current?.select();
  }

  /** Enter submits a form without leaving the field. Tab would skip a next field that only the date enables. */
  function onKeyDown({ key }: KeyboardEvent) {
    if (key !== 'Enter' && key !== 'Tab') return;
    flushSync(finishTyping);
    input.current?.select();
  }

  return (
    <TextField
      {...field}
      value={typed?.text ?? isoDateToBr(value)}
      placeholder="dd/mm/aaaa"
      error={field.error || isRefused}
      helperText={field.helperText || (isRefused && UNREADABLE_DATE)}
      onChange={({ target }) => type(target.value)}
      onFocus={({ target }) => {
        // a user who returns from another window goes on typing
        if (!hasFocus.current) target.select();
        hasFocus.current = true;
      }}
      onBlur={({ target }) => {
        const isOtherWindow = target === document.activeElement;
        if (isOtherWindow) return;
        hasFocus.current = false;
        runBeforeClick(finishTyping);
      }}
      inputRef={input}
      slotProps={{
        inputLabel: { shrink: true },
        htmlInput: { ...htmlInput, autoComplete: 'off', onKeyDown, onMouseDown: selectByClick },
        input: {
          endAdornment: (
            <>
              {endButton}
              <InputAdornment position="end">
                <CalendarButton
                  size="small"
                  edge="end"
                  tabIndex={-1}
                  disabled={field.disabled}
                  day={value}
                  min={min}
                  onChoose={(day) => {
                    onChange(day, false);
                    onEntered?.(day);
                  }}
                />
              </InputAdornment>
            </>
          ),
        },
      }}
    />
  );
}
