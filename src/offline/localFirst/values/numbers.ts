/**
 * Numbers in the canonical format in which server and phone compare them: with four decimals, and no more digits than
 * both store exactly. Others are rejected.
 */
import { TOO_MANY_DIGITS } from '../../../form/answerChecks';
import { CodedError } from '../../../text/data/codedErrors';
import { isTextMatching } from '../../../text/data/records';

const DECIMAL = /^-?\d{1,14}(\.\d{1,4})?$/;
const DECIMALS = 4;

/** The message is for workers who have entered too many digits. */
function throwTooManyDigits(): never {
  throw new CodedError('RECONCILIATION_NUMERIC_PRECISION_INVALID', TOO_MANY_DIGITS);
}

export function canonicalReconciliationNumber(given: unknown): number {
  const text = typeof given === 'number' ? given.toFixed(DECIMALS) : given;
  if (!isTextMatching(text, DECIMAL)) return throwTooManyDigits();
  const [whole = '', fraction = ''] = text.split('.');
  const written = `${whole}.${fraction.padEnd(DECIMALS, '0')}`;
  // adding 0 turns -0 into 0
  const value = Number(text) + 0;
  const isExact =
    Number.isSafeInteger(Number(written.replace('.', ''))) &&
    (value === 0 || value.toFixed(DECIMALS) === written) &&
    (typeof given === 'string' || value === given);
  return isExact ? value : throwTooManyDigits();
}

export const canonicalNumberText = (given: unknown) => canonicalReconciliationNumber(given).toFixed(DECIMALS);
