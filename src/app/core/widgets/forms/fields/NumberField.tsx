import { InputAdornment, TextField, type TextFieldProps } from '@mui/material';
import { type ReactNode, useState } from 'react';
import { readTypedNumber } from '../../../../../text/numbers';

interface NumberFieldProps extends Pick<TextFieldProps, 'label' | 'size' | 'disabled' | 'required' | 'sx'> {
  value: number | null | undefined;
  /** Gets null once the field is empty. */
  onChange: (value: number | null) => void;
  caption?: string;
  /** What must be corrected, in place of the caption. */
  error?: string;
  /** Stands behind the number. */
  unit?: ReactNode;
  /** Names the field where its label stands elsewhere. */
  'aria-label'?: string;
}

/**
 * What is typed stays as it is until somebody leaves the field: a "1" on its way to "10" may already be beyond the
 * bounds that the number is kept within.
 */
export function NumberField(props: NumberFieldProps) {
  const { value, onChange, caption, error, unit, 'aria-label': name, ...field } = props;
  const [typed, setTyped] = useState<string>();
  const isUnreadable = Boolean(typed?.trim()) && Number.isNaN(readTypedNumber(typed ?? ''));

  function type(text: string) {
    setTyped(text);
    const number = readTypedNumber(text);
    if (!text.trim()) onChange(null);
    else if (Number.isFinite(number)) onChange(number);
  }

  return (
    <TextField
      {...field}
      fullWidth
      value={typed ?? String(value ?? '').replace('.', ',')}
      error={isUnreadable || Boolean(error)}
      helperText={isUnreadable ? 'Informe um número, sem ponto nos milhares.' : error || caption}
      onChange={({ target }) => type(target.value)}
      // what could not be read stays, marked, until it is corrected
      onBlur={() => setTyped(isUnreadable ? typed : undefined)}
      slotProps={{
        htmlInput: { inputMode: 'decimal', autoComplete: 'off', 'aria-label': name },
        input: unit ? { endAdornment: <InputAdornment position="end">{unit}</InputAdornment> } : undefined,
      }}
    />
  );
}
