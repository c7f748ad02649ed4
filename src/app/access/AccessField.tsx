import {
  FormControl,
  FormHelperText,
  InputLabel,
  OutlinedInput,
  type OutlinedInputProps,
} from '@mui/material';
import { useId } from 'react';

interface AccessFieldProps extends OutlinedInputProps {
  label: string;
  helperText?: string;
}

/**
 * A labelled input for the pages before a session. The kit's own text field would bring lists and menus
 * along, and people wait for every byte that comes before the sign-in page.
 */
export function AccessField({ label, helperText, disabled, required, ...input }: AccessFieldProps) {
  const id = useId();
  const helperId = `${id}-help`;
  return (
    <FormControl fullWidth disabled={disabled}>
      <InputLabel htmlFor={id}>{label}</InputLabel>
      <OutlinedInput
        id={id}
        label={label}
        aria-describedby={helperText && helperId}
        // told to the browser only: where every field is required, a mark on each says nothing
        slotProps={{ input: { required } }}
        {...input}
      />
      {helperText && <FormHelperText id={helperId}>{helperText}</FormHelperText>}
    </FormControl>
  );
}
