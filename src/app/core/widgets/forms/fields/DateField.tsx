import { TextField, type TextFieldProps } from '@mui/material';

/** Browsers also take years of five and six digits, which neither the server nor this program can read. */
export const LAST_DAY = '9999-12-31';

interface DateFieldProps extends Omit<TextFieldProps, 'type' | 'variant'> {
  withTime?: boolean;
}

/** A day, or a moment of it. */
export function DateField({ withTime = false, slotProps, onChange, ...field }: DateFieldProps) {
  return (
    <TextField
      {...field}
      type={withTime ? 'datetime-local' : 'date'}
      // not all browsers stop at the last day by themselves
      onChange={(event) => event.target.validity.rangeOverflow || onChange?.(event)}
      slotProps={{
        ...slotProps,
        inputLabel: { shrink: true },
        htmlInput: { ...slotProps?.htmlInput, max: withTime ? `${LAST_DAY}T23:59` : LAST_DAY },
      }}
    />
  );
}
