import type { TextFieldProps } from '@mui/material';
import type { InputHTMLAttributes, ReactNode } from 'react';

/**
 * Latest date that can be entered. Browsers also accept years of five or six digits, which neither the server nor this
 * program can read.
 */
export const LAST_DAY = '9999-12-31';

export const UNREADABLE_DATE = 'Informe uma data válida.';

export interface DateFieldProps
  extends Omit<TextFieldProps, 'type' | 'variant' | 'value' | 'onChange' | 'slotProps'> {
  /** YYYY-MM-DD, with `withTime` also the time after a T; empty for no date. */
  value: string;
  /**
   * Gets an empty text if the field is empty or unreadable. While the user types, an unreadable text comes with the date
   * from before.
   */
  onChange: (date: string, isUnreadable: boolean) => void;
  /** Called after a choice in the calendar, and after typing when the user leaves the field or presses Enter. */
  onEntered?: (date: string) => void;
  /** Earliest day that the calendar offers. */
  min?: string;
  htmlInput?: InputHTMLAttributes<HTMLInputElement>;
  /** A button at the end of the field. */
  endButton?: ReactNode;
}
