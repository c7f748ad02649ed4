import { TextField, type TextFieldProps } from '@mui/material';

interface LongTextFieldProps extends Omit<TextFieldProps, 'multiline' | 'slotProps'> {
  rows: number;
  maxLength?: number;
}

/**
 * CSS that lets the browser grow a field with its text: measuring hundreds of fields by script would slow down typing.
 */
export const autoGrowStyle = (rows: number) =>
  ({ fieldSizing: 'content', minHeight: `${rows * 1.4375}em` }) as const;

export function LongTextField({ maxLength, ...field }: LongTextFieldProps) {
  return (
    <TextField
      {...field}
      fullWidth
      multiline
      slotProps={{
        input: { inputComponent: 'textarea' },
        htmlInput: { maxLength, style: autoGrowStyle(field.rows) },
      }}
    />
  );
}
