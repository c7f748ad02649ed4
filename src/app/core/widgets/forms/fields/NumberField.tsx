import { InputAdornment, TextField, type TextFieldProps } from '@mui/material';
import { type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { readTypedNumber, readTypedWholeNumber } from '../../../../../text/numbers';
import { UnreadTextsContext } from '../unread/UnreadTexts';

interface NumberFieldProps extends Pick<TextFieldProps, 'label' | 'size' | 'disabled' | 'required' | 'sx'> {
  value: number | null | undefined;
  /** Gets null once the field is empty. */
  onChange: (value: number | null) => void;
  /** Nothing but a whole number is meant, so that the point of "1.500" can only stand for thousands. */
  isWhole?: boolean;
  caption?: string;
  /** What must be corrected, in place of the caption. */
  error?: string;
  /** Stands behind the number. */
  unit?: ReactNode;
  /** Names the field where its label stands elsewhere. */
  'aria-label'?: string;
}

interface Typed {
  text: string;
  /** What the field held before somebody began to type. */
  before: number | null;
  isUnreadable: boolean;
}

/**
 * What is typed stays as it is until somebody leaves the field: a "1" on its way to "10" may already be beyond the
 * bounds that the number is kept within. A text that can't be read takes back what its beginnings have set, and waits to
 * be corrected.
 */
export function NumberField(props: NumberFieldProps) {
  const { value = null, onChange, isWhole, caption, error, unit, 'aria-label': name, ...field } = props;
  const [typed, setTyped] = useState<Typed>();
  const isUnreadable = typed?.isUnreadable ?? false;
  const control = useRef<HTMLInputElement>(null);
  const holdUnread = useContext(UnreadTextsContext);

  useEffect(() => {
    if (!isUnreadable || !control.current) return;
    return holdUnread({ control: control.current, empty: () => setTyped(undefined) });
  }, [isUnreadable, holdUnread]);

  // somebody has chosen another number meanwhile, without typing it here
  if (typed && isUnreadable && typed.before !== value) setTyped(undefined);

  function type(text: string) {
    const before = typed ? typed.before : value;
    const number = isWhole ? readTypedWholeNumber(text) : readTypedNumber(text);
    const isEmpty = !text.trim();
    const isRead = isEmpty || Number.isFinite(number);
    setTyped({ text, before, isUnreadable: !isRead });
    onChange(isEmpty ? null : isRead ? number : before);
  }

  return (
    <TextField
      {...field}
      fullWidth
      inputRef={control}
      value={typed?.text ?? String(value ?? '').replace('.', ',')}
      error={isUnreadable || Boolean(error)}
      helperText={isUnreadable ? UNREADABLE[isWhole ? 'whole' : 'decimal'] : error || caption}
      onChange={({ target }) => type(target.value)}
      onBlur={() => !isUnreadable && setTyped(undefined)}
      slotProps={{
        htmlInput: { inputMode: 'decimal', autoComplete: 'off', 'aria-label': name },
        input: unit ? { endAdornment: <InputAdornment position="end">{unit}</InputAdornment> } : undefined,
      }}
    />
  );
}

const UNREADABLE = {
  whole: 'Informe um número inteiro, sem vírgula.',
  decimal: 'Informe um número, sem ponto nos milhares.',
};
