import { TextField, type TextFieldProps } from '@mui/material';

interface LongTextFieldProps extends Omit<TextFieldProps, 'multiline' | 'slotProps'> {
  rows: number;
  maxLength?: number;
}

/** The browser lets the field grow with its text: measured by script, hundreds of them would hold up every key. */
export const growingFrom = (rows: number) =>
  ({ fieldSizing: 'content', minHeight: `${rows * 1.4375}em` }) as const;

export function LongTextField({ maxLength, ...field }: LongTextFieldProps) {
  return (
    <TextField
      {...field}
      fullWidth
      multiline
      slotProps={{
        input: { inputComponent: 'textarea' },
        htmlInput: { maxLength, style: growingFrom(field.rows) },
      }}
    />
  );
}
