/** Parses and formats numbers and points as Brazilian users write them. */

/** Ambiguous numbers: "1.500" is 1500 for some users, 1.5 for others. */
const WITH_THOUSANDS = /^-?[1-9]\d*(\.\d{3})+$/;

/**
 * Accepts a comma or a point before the decimals. Returns NaN if the text is no number, ambiguous, or too long to be
 * stored exactly.
 */
export function parseTypedNumber(typed: string): number {
  return WITH_THOUSANDS.test(typed.trim()) || hasTooManyDigits(typed) ? Number.NaN : parseTypedDecimal(typed);
}

export function hasTooManyDigits(typed: string): boolean {
  const number = parseTypedDecimal(typed);
  return !Number.isNaN(number) && significantDigits(String(number)) !== significantDigits(typed);
}

/** Removes leading and trailing zeros, which users may add or omit. */
const significantDigits = (text: string) => text.replace(/[-.,\s]/g, '').replace(/^0+|0+$/g, '');

const DECIMAL = /^-?(\d+[.,]?\d*|[.,]\d+)$/;

/**
 * Like `parseTypedNumber`, but reads "-23.550" as a decimal: for latitudes and the like, which never reach thousands.
 */
export function parseTypedDecimal(typed: string): number {
  return DECIMAL.test(typed.trim()) ? toNumber(typed) : Number.NaN;
}

const IN_THOUSANDS = /^-?[1-9]\d{0,2}(\.\d{3})+$/;

/** Reads "1.500" as 1500, as decimals aren't possible. Returns NaN if the text is no whole number. */
export function parseTypedWholeNumber(typed: string): number {
  const text = typed.trim();
  const digits = IN_THOUSANDS.test(text) ? text.replaceAll('.', '') : text;
  return /^-?\d+$/.test(digits) ? Number(digits) : Number.NaN;
}

/** Accepts text, as some records store numbers as text. */
function toNumber(value: unknown): number {
  const text = String(value ?? '').trim();
  return text === '' ? Number.NaN : Number(text.replace(',', '.'));
}

/** Cache by maximum number of decimals: creating a format takes as long as using it a hundred times. */
const formats = new Map<number, Intl.NumberFormat>();

function getNumberFormat(maximumFractionDigits: number): Intl.NumberFormat {
  const known = formats.get(maximumFractionDigits);
  const format = known ?? new Intl.NumberFormat('pt-BR', { maximumFractionDigits });
  formats.set(maximumFractionDigits, format);
  return format;
}

/** Formats "1.234,5"; text that is no number is returned unchanged. */
export function formatNumberPtBr(
  value: number | string | null | undefined,
  maximumFractionDigits = 4,
): string {
  const number = toNumber(value);
  if (!Number.isFinite(number)) return String(value ?? '');
  // adding 0 turns -0 into 0
  return getNumberFormat(maximumFractionDigits).format(number + 0);
}

/** Formats "1 ponto" or "2,5 pontos"; a value that is no number counts as 0. */
export function formatPoints(value: number | string | null | undefined, maximumFractionDigits = 4): string {
  const number = toNumber(value);
  const points = Number.isFinite(number) ? number : 0;
  return `${formatNumberPtBr(points, maximumFractionDigits)} ${Math.abs(points) === 1 ? 'ponto' : 'pontos'}`;
}

/** Formats "7,5 / 10 pontos". */
export function formatPointsFraction(
  obtained: number | null | undefined,
  possible: number | null | undefined,
  maximumFractionDigits = 4,
): string {
  return `${formatNumberPtBr(obtained ?? 0, maximumFractionDigits)} / ${formatPoints(possible, maximumFractionDigits)}`;
}

/** Formats "1 falha" or "1.200 falhas". */
export function countText(count: number, singular: string, plural: string): string {
  return `${formatNumberPtBr(count)} ${count === 1 ? singular : plural}`;
}
