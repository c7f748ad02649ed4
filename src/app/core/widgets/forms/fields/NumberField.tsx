import { InputAdornment, TextField, type TextFieldProps } from '@mui/material';
import type { ReactNode } from 'react';
import { type NumberInputOptions, useNumberInput } from './useNumberInput';

interface NumberFieldProps
  extends NumberInputOptions,
    Pick<TextFieldProps, 'label' | 'size' | 'disabled' | 'required' | 'sx'> {
  caption?: string;
  /** Error message, in place of the caption. */
  error?: string;
  /** Error message for a text that isn't a number, in place of the standard one. */
  unreadableText?: string;
  /** Shown after the number. */
  unit?: ReactNode;
  /** Accessible name of a field whose label is elsewhere on the page. */
  'aria-label'?: string;
}

export function NumberField(props: NumberFieldProps) {
  const { value, onChange, isWhole, measure, caption, error, unit, 'aria-label': name, ...rest } = props;
  const { unreadableText = UNREADABLE[isWhole ? 'whole' : 'decimal'], ...field } = rest;
  const typed = useNumberInput({ value, onChange, isWhole, measure });
  const mistake = typed.isUnreadable ? unreadableText : error;
  return (
    <TextField
      {...field}
      fullWidth
      inputRef={typed.control}
      value={typed.text}
      error={Boolean(mistake)}
      helperText={mistake || caption}
      onChange={({ target }) => typed.type(target.value)}
      onBlur={typed.leave}
      slotProps={{
        htmlInput: { inputMode: 'decimal', autoComplete: 'off', 'aria-label': name },
        input: unit ? { endAdornment: <InputAdornment position="end">{unit}</InputAdornment> } : undefined,
      }}
    />
  );
}

const UNREADABLE = {
  whole: 'Informe um número inteiro.',
  decimal: 'Informe um número, sem ponto nos milhares.',
};
