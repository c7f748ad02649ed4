import { useContext, useEffect, useEffectEvent, useRef, useState } from 'react';
import { parseTypedNumber, parseTypedWholeNumber } from '../../../../../text/numbers';
import { InvalidFieldsContext } from '../invalidFields/InvalidFields';

export interface NumberInputOptions {
  value: number | null | undefined;
  /** Called with null when the field is emptied. */
  onChange: (value: number | null) => void;
  /** Accepts whole numbers only, so that the point of "1.500" separates thousands. */
  isWhole?: boolean;
  /** The unit of the number, if the user can choose it: after a change, an invalid text is parsed again. */
  measure?: string;
}

interface TypedText {
  text: string;
  /** Value of the field before the user began to type. */
  before: number | null;
  isUnreadable: boolean;
  measure: string | undefined;
}

/**
 * State of a number field. The typed text stays unchanged until the user leaves the field: a "1" on its way to "10" may
 * already be outside of the limits. If the text is no number, the value from before typing is restored, and the text
 * stays to be corrected.
 */
export function useNumberInput({ value = null, onChange, isWhole, measure }: NumberInputOptions) {
  const [typed, setTyped] = useState<TypedText>();
  const isUnreadable = typed?.isUnreadable ?? false;
  const control = useRef<HTMLInputElement>(null);
  const registerInvalidField = useContext(InvalidFieldsContext);

  useEffect(() => {
    if (!isUnreadable || !control.current) return;
    return registerInvalidField({ control: control.current, reset: () => setTyped(undefined) });
  }, [isUnreadable, registerInvalidField]);

  const hasMeasureChanged = isUnreadable && typed?.measure !== measure;
  const parseAgain = useEffectEvent(() => {
    const number = read(typed?.text ?? '');
    setTyped(typed && number === undefined ? { ...typed, before: value, measure } : undefined);
    if (number !== undefined) onChange(number);
  });
  useEffect(() => {
    if (hasMeasureChanged) parseAgain();
  }, [hasMeasureChanged]);

  // the value was changed elsewhere meanwhile, which makes the invalid text obsolete
  if (isUnreadable && !hasMeasureChanged && typed?.before !== value) setTyped(undefined);

  /** Returns undefined if the text is no number. */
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
