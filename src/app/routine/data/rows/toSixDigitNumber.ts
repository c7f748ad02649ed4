import { formatExecutionNumber } from '../../../../text/executionNumbers';

/** Also accepts leading zeros, which older records have. Returns a dash if there is no number yet. */
export const toSixDigitNumber = (number: number | string) =>
  formatExecutionNumber(String(number).replace(/^0+(?=\d)/, ''));
