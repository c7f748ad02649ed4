/**
 * Decimal numbers as people write and compare them. The binary number behind 1.005 is a little less than that,
 * so these rules work on the digits.
 */
import { CodedError } from '../../text/data/codedErrors';

const DECIMAL = /^(-?)(\d+)(?:\.(\d+))?(?:e([+-]?\d+))?$/i;

/** The number is `digits` with the point moved `scale` places to the left. */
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

/** How many places matter: one in "1,50". Infinitely many in what is no number. */
export function decimalPlacesOf(value: number | string): number {
  const decimal = parseDecimal(String(value).trim().replace(',', '.'));
  if (!decimal) return Number.POSITIVE_INFINITY;
  const significant = decimal.digits.replace(/0+$/, '');
  const closingZeros = decimal.digits.length - significant.length;
  return significant ? Math.max(0, decimal.scale - closingZeros) : 0;
}

/** Halves go away from zero. */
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
  // a small negative number becomes plain 0: people would see "-0"
  return Number(`${decimal.sign}${units}e-${places}`) + 0;
}
