import { useMediaQuery } from '@mui/material';
import type { DateFieldProps } from './dateFieldProps';
import { NativeDateField } from './NativeDateField';
import { TypedDateField } from './TypedDateField';

interface AnyDateFieldProps extends DateFieldProps {
  withTime?: boolean;
}

/** A date field. With a mouse, dates are typed as text: browsers' own fields take 5/1/2027 for 05/12/0027. */
export function DateField({ withTime = false, ...field }: AnyDateFieldProps) {
  const isTouchScreen = useMediaQuery('(pointer: coarse)');
  if (withTime || isTouchScreen) return <NativeDateField {...field} withTime={withTime} />;
  return <TypedDateField {...field} />;
}
