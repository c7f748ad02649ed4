import { TextField, type TextFieldProps } from '@mui/material';

interface TypedWordFieldProps extends Omit<TextFieldProps, 'label'> {
  word: string;
}

/** What nobody does by habit has to be typed. The whole sentence is to be read beforehand, on phones too. */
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
