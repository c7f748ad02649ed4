import { formatExecutionNumber } from '../../../../text/executionNumbers';

/** Removes leading zeros, which older records have. Shows a dash if there is no number yet. */
export const toDisplayNumber = (number: number | string) =>
  formatExecutionNumber(String(number).replace(/^0+(?=\d)/, ''));
