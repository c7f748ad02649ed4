import { TextField, type TextFieldProps } from '@mui/material';

/**
 * Latest date that can be entered. Browsers also accept years of five or six digits, which neither the server nor this
 * program can read.
 */
export const LAST_DAY = '9999-12-31';

interface DateFieldProps extends Omit<TextFieldProps, 'type' | 'variant'> {
  withTime?: boolean;
}

export function DateField({ withTime = false, slotProps, onChange, ...field }: DateFieldProps) {
  return (
    <TextField
      {...field}
      type={withTime ? 'datetime-local' : 'date'}
      // some browsers accept dates after `max`
      onChange={(event) => event.target.validity.rangeOverflow || onChange?.(event)}
      slotProps={{
        ...slotProps,
        inputLabel: { shrink: true },
        htmlInput: { ...slotProps?.htmlInput, max: withTime ? `${LAST_DAY}T23:59` : LAST_DAY },
      }}
    />
  );
}
