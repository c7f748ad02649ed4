import { formatExecutionNumber } from '../../../../text/executionNumbers';

/** Older records carry zeros before the number; one that the phone created has none yet. */
export const shownNumber = (number: number | string) =>
  formatExecutionNumber(String(number).replace(/^0+(?=\d)/, ''));
