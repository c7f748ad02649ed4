import { TextField, type TextFieldProps } from '@mui/material';

interface LongTextFieldProps extends Omit<TextFieldProps, 'multiline' | 'slotProps'> {
  rows: number;
  maxLength?: number;
  'aria-labelledby'?: string;
}

/** Grows with its text. The browser sees to that: measured by script, hundreds of them would hold up every key. */
export function LongTextField({ maxLength, 'aria-labelledby': labelledBy, ...field }: LongTextFieldProps) {
  return (
    <TextField
      {...field}
      fullWidth
      multiline
      slotProps={{
        input: { inputComponent: 'textarea' },
        htmlInput: {
          maxLength,
          'aria-labelledby': labelledBy,
          style: { fieldSizing: 'content', minHeight: `${field.rows * 1.4375}em` },
        },
      }}
    />
  );
}
