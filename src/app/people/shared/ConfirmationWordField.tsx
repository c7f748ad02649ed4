import { TextField, type TextFieldProps } from '@mui/material';

interface ConfirmationWordFieldProps extends Omit<TextFieldProps, 'label'> {
  word: string;
}

/** Confirms a critical change. The label stays above the field, as phones would cut it off inside. */
export function ConfirmationWordField({ word, ...field }: ConfirmationWordFieldProps) {
  return (
    <TextField
      {...field}
      required
      label={`Digite ${word} para confirmar`}
      autoComplete="off"
      slotProps={{ inputLabel: { shrink: true } }}
    />
  );
}
