/** Numbers and points as people read them. */

/** Some would mean fifteen hundred by "1.500", others one and a half: nobody guesses. */
const WITH_THOUSANDS = /^-?[1-9]\d*(\.\d{3})+$/;

/**
 * What stands in a field, with a comma or a point before the decimals. NaN for what is no number, or so long that it would
 * be stored as another one.
 */
export function readTypedNumber(typed: string): number {
  return WITH_THOUSANDS.test(typed.trim()) || isTooLong(typed) ? Number.NaN : readTypedDecimal(typed);
}

export function isTooLong(typed: string): boolean {
  const number = readTypedDecimal(typed);
  return !Number.isNaN(number) && digitsOf(String(number)) !== digitsOf(typed);
}

/** Without the zeros at either end, which people write as they like. */
const digitsOf = (text: string) => text.replace(/[-.,\s]/g, '').replace(/^0+|0+$/g, '');

const DECIMAL = /^-?(\d+[.,]?\d*|[.,]\d+)$/;

/** The same where nobody can mean thousands, as by the "-23.550" of a latitude. */
export function readTypedDecimal(typed: string): number {
  return DECIMAL.test(typed.trim()) ? numberOf(typed) : Number.NaN;
}

const IN_THOUSANDS = /^-?[1-9]\d{0,2}(\.\d{3})+$/;

/** Where only a whole number is wanted, "1.500" can mean but one thing. NaN for what is none. */
export function readTypedWholeNumber(typed: string): number {
  const text = typed.trim();
  const digits = IN_THOUSANDS.test(text) ? text.replaceAll('.', '') : text;
  return /^-?\d+$/.test(digits) ? Number(digits) : Number.NaN;
}

/** Records hold some numbers as text. */
function numberOf(value: unknown): number {
  const text = String(value ?? '').trim();
  return text === '' ? Number.NaN : Number(text.replace(',', '.'));
}

/** By the most digits after the comma: making one takes as long as using it a hundred times. */
const formats = new Map<number, Intl.NumberFormat>();

function formatWith(maximumFractionDigits: number): Intl.NumberFormat {
  const known = formats.get(maximumFractionDigits);
  const format = known ?? new Intl.NumberFormat('pt-BR', { maximumFractionDigits });
  formats.set(maximumFractionDigits, format);
  return format;
}

/** "1.234,5"; a text that is no number stays as it is. */
export function formatNumberPtBr(
  value: number | string | null | undefined,
  maximumFractionDigits = 4,
): string {
  const number = numberOf(value);
  if (!Number.isFinite(number)) return String(value ?? '');
  // adding 0 takes the sign from a zero
  return formatWith(maximumFractionDigits).format(number + 0);
}

/** "1 ponto", "2,5 pontos"; what is no number is worth nothing. */
export function formatPoints(value: number | string | null | undefined, maximumFractionDigits = 4): string {
  const number = numberOf(value);
  const points = Number.isFinite(number) ? number : 0;
  return `${formatNumberPtBr(points, maximumFractionDigits)} ${Math.abs(points) === 1 ? 'ponto' : 'pontos'}`;
}

/** "7,5 / 10 pontos" */
export function formatPointsFraction(
  obtained: number | null | undefined,
  possible: number | null | undefined,
  maximumFractionDigits = 4,
): string {
  return `${formatNumberPtBr(obtained ?? 0, maximumFractionDigits)} / ${formatPoints(possible, maximumFractionDigits)}`;
}

/** "1 falha", "1.200 falhas" */
export function countText(count: number, singular: string, plural: string): string {
  return `${formatNumberPtBr(count)} ${count === 1 ? singular : plural}`;
}
