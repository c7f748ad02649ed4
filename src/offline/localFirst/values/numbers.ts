/**
 * Numbers as server and phone compare them: always with four decimals, and only as many digits as both hold exactly.
 * One that would come back changed is refused before anything is built on it.
 */
import { TOO_MANY_DIGITS } from '../../../form/answerChecks';
import { CodedError } from '../../../text/data/codedErrors';
import { isTextMatching } from '../../../text/data/records';

const DECIMAL = /^-?\d{1,14}(\.\d{1,4})?$/;
const DECIMALS = 4;

/** The worker reads it when their own number is the one that is refused. */
function refuse(): never {
  throw new CodedError('RECONCILIATION_NUMERIC_PRECISION_INVALID', TOO_MANY_DIGITS);
}

export function canonicalReconciliationNumber(given: unknown): number {
  const text = typeof given === 'number' ? given.toFixed(DECIMALS) : given;
  if (!isTextMatching(text, DECIMAL)) return refuse();
  const [whole = '', fraction = ''] = text.split('.');
  const written = `${whole}.${fraction.padEnd(DECIMALS, '0')}`;
  // adding 0 makes a plain zero of -0
  const value = Number(text) + 0;
  const isExact =
    Number.isSafeInteger(Number(written.replace('.', ''))) &&
    (value === 0 || value.toFixed(DECIMALS) === written) &&
    (typeof given === 'string' || value === given);
  return isExact ? value : refuse();
}

export const canonicalNumberText = (given: unknown) => canonicalReconciliationNumber(given).toFixed(DECIMALS);
