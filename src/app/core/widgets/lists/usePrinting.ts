import { useMediaQuery } from '@mui/material';
import { useState } from 'react';

/**
 * Whether the page is being printed, and whether it ever was. Paper doesn't wait for what loads only when it comes into
 * view: the first printing asks for all of it, and the next one has it.
 */
export function usePrinting() {
  const isPrinted = useMediaQuery('print');
  const [wasPrinted, setWasPrinted] = useState(false);
  if (isPrinted && !wasPrinted) setWasPrinted(true);
  return { isPrinted, wasPrinted };
}
