/**
 * Rounds decimal numbers by their digits, as users expect: the binary number for 1.005 is slightly smaller, and would
 * be rounded down.
 */
import { CodedError } from '../../text/data/codedErrors';

const DECIMAL = /^(-?)(\d+)(?:\.(\d+))?(?:e([+-]?\d+))?$/i;

/** The value is `digits` with the decimal point moved `scale` places to the left. */
interface Decimal {
  sign: string;
  digits: string;
  scale: number;
}

function parseDecimal(text: string): Decimal | null {
  const match = DECIMAL.exec(text);
  if (!match) return null;
  const [, sign = '', whole = '', fraction = '', exponent = '0'] = match;
  return { sign, digits: whole + fraction, scale: fraction.length - Number(exponent) };
}

/** Counts decimal places without trailing zeros: 1 for "1,50". Infinity if the text is no number. */
export function decimalPlacesOf(value: number | string): number {
  const decimal = parseDecimal(String(value).trim().replace(',', '.'));
  if (!decimal) return Number.POSITIVE_INFINITY;
  const significant = decimal.digits.replace(/0+$/, '');
  const closingZeros = decimal.digits.length - significant.length;
  return significant ? Math.max(0, decimal.scale - closingZeros) : 0;
}

/** Rounds halves away from zero. */
export function roundDecimalHalfUp(value: number, places: number): number;
export function roundDecimalHalfUp(value: number | null | undefined, places: number): number | null;
export function roundDecimalHalfUp(value: number | null | undefined, places: number): number | null {
  if (value == null) return null;
  const decimal = parseDecimal(String(value));
  if (!decimal) throw new CodedError('INVALID_ANSWER_SCORE');

  let units = BigInt(decimal.digits);
  const surplusPlaces = decimal.scale - places;
  if (surplusPlaces > 0) {
    const unit = 10n ** BigInt(surplusPlaces);
    units = units / unit + (2n * (units % unit) >= unit ? 1n : 0n);
  } else {
    units *= 10n ** BigInt(-surplusPlaces);
  }
  // adding 0 turns -0, which users would see as "-0", into 0
  return Number(`${decimal.sign}${units}e-${places}`) + 0;
}
