import { TextField, type TextFieldProps } from '@mui/material';

interface TypedWordFieldProps extends Omit<TextFieldProps, 'label'> {
  word: string;
}

/** Confirms a critical change. The label stays above the field, as phones would cut it off inside. */
export function TypedWordField({ word, ...field }: TypedWordFieldProps) {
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
