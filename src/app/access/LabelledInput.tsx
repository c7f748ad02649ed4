import {
  FormControl,
  FormHelperText,
  InputLabel,
  OutlinedInput,
  type OutlinedInputProps,
} from '@mui/material';
import { useId } from 'react';

interface LabelledInputProps extends OutlinedInputProps {
  label: string;
  helperText?: string;
}

/**
 * Text input with a label, for the pages before sign-in. MUI's `TextField` would add selects and menus to the download
 * that the sign-in page waits for.
 */
export function LabelledInput({ label, helperText, disabled, required, ...input }: LabelledInputProps) {
  const id = useId();
  const helperId = `${id}-help`;
  return (
    <FormControl fullWidth disabled={disabled}>
      <InputLabel htmlFor={id}>{label}</InputLabel>
      <OutlinedInput
        id={id}
        label={label}
        aria-describedby={helperText && helperId}
        // marks only the input as required, not the label: on these pages an asterisk would appear at every field
        slotProps={{ input: { required } }}
        {...input}
      />
      {helperText && <FormHelperText id={helperId}>{helperText}</FormHelperText>}
    </FormControl>
  );
}
