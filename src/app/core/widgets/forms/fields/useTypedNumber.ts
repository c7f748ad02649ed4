import { useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import { parseTypedNumber, parseTypedWholeNumber } from '../../../../../text/numbers';
import { UnreadTextsContext } from '../unread/UnreadTexts';

export interface TypedNumberOptions {
  value: number | null | undefined;
  /** Gets null once the field is empty. */
  onChange: (value: number | null) => void;
  /** Nothing but a whole number is meant, so that the point of "1.500" can only stand for thousands. */
  isWhole?: boolean;
  /** What the number counts, where people choose that: a text that couldn't be read may be readable as another one. */
  measure?: string;
}

interface Typed {
  text: string;
  /** What the field held before somebody began to type. */
  before: number | null;
  isUnreadable: boolean;
  measure: string | undefined;
}

/**
 * The text of a number field. What is typed stays as it is until somebody leaves the field: a "1" on its way to "10" may
 * already be beyond the bounds that the number is kept within. A text that can't be read takes back what its beginnings
 * have set, and waits to be corrected.
 */
export function useTypedNumber({ value = null, onChange, isWhole, measure }: TypedNumberOptions) {
  const [typed, setTyped] = useState<Typed>();
  const isUnreadable = typed?.isUnreadable ?? false;
  const control = useRef<HTMLInputElement>(null);
  const holdUnread = useContext(UnreadTextsContext);

  useEffect(() => {
    if (!isUnreadable || !control.current) return;
    return holdUnread({ control: control.current, empty: () => setTyped(undefined) });
  }, [isUnreadable, holdUnread]);

  const isMeasuredAnew = isUnreadable && typed?.measure !== measure;
  const readAnew = useEffectEvent(() => {
    const number = read(typed?.text ?? '');
    setTyped(typed && number === undefined ? { ...typed, before: value, measure } : undefined);
    if (number !== undefined) onChange(number);
  });
  useEffect(() => {
    if (isMeasuredAnew) readAnew();
  }, [isMeasuredAnew]);

  // somebody has chosen another number meanwhile, without typing it here
  if (isUnreadable && !isMeasuredAnew && typed?.before !== value) setTyped(undefined);

  /** Nothing for what can't be read. */
  function read(text: string): number | null | undefined {
    if (!text.trim()) return null;
    const number = isWhole ? parseTypedWholeNumber(text) : parseTypedNumber(text);
    return Number.isFinite(number) ? number : undefined;
  }

  return {
    control,
    text: typed?.text ?? String(value ?? '').replace('.', ','),
    isUnreadable,
    type(text: string) {
      const before = typed ? typed.before : value;
      const number = read(text);
      setTyped({ text, before, isUnreadable: number === undefined, measure });
      onChange(number === undefined ? before : number);
    },
    leave() {
      if (!isUnreadable) setTyped(undefined);
    },
  };
}
