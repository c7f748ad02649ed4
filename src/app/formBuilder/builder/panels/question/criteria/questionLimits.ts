/** Keeps the settings of a question within the allowed limits. */
import type { QuestionRequestBody } from '../../../../../../form/authoring/structure';
import { DEFAULT_FILE_CATEGORIES, MAX_FILE_SIZE_MB, MAX_FILES } from '../../../../../../form/fileChecks';
import { type NotaEntryMode, notaInputRules } from '../../../../../../form/scores/ratings';

/**
 * The upper limit is applied last, so it would win if the two limits ever crossed.
 */
const clamp = (lowest: number, value: number, highest: number) => Math.min(highest, Math.max(lowest, value));

type RatingSettings = Partial<
  Pick<
    QuestionRequestBody,
    'nota_modo_entrada' | 'nota_maxima' | 'nota_permite_decimal' | 'nota_casas_decimais'
  >
>;

/**
 * Stars are whole numbers from 2 to 10: 7.5 becomes 8, 1 becomes 2 and 1000 becomes 10. Null stays
 * null.
 */
export function buildStarRatingSettings(stars: number | null) {
  return {
    nota_maxima: stars === null ? null : clamp(2, Math.round(stars), 10),
    nota_permite_decimal: false,
    nota_casas_decimais: 0,
  } satisfies RatingSettings;
}

/**
 * Fractions are kept here, unlike for stars: 7.5 stays 7.5, while 0 becomes 1.
 */
export const clampMaximumRating = (value: number | null) => ({
  nota_maxima: value === null ? null : clamp(1, value, 1000),
});

/** Converts the scale when a rating is switched between stars and a number. */
export function switchRatingMode(mode: NotaEntryMode, { nota_maxima }: RatingSettings): RatingSettings {
  // With `||`, a maximum of 0 counts as missing, just like null. Switching to a number sets two
  // decimal places whatever was set before.
  return mode === 'ESTRELAS'
    ? { nota_modo_entrada: mode, ...buildStarRatingSettings(nota_maxima || 5) }
    : { nota_modo_entrada: mode, ...clampMaximumRating(nota_maxima || 10), ...buildDecimalPlaceSettings(2) };
}

/**
 * Both fields come from one number, so the flag cannot contradict the count.
 */
export const buildDecimalPlaceSettings = (places: number) => ({
  nota_permite_decimal: places > 0,
  nota_casas_decimais: places,
});

/**
 * Without the fallback to 2, a stored count of 0 would switch decimals off again.
 */
export const toggleRatingDecimals = (isAllowed: boolean, settings: RatingSettings) =>
  buildDecimalPlaceSettings(isAllowed ? notaInputRules(settings).decimalPlaces || 2 : 0);

export const clampFileCount = (value: number | null) => clamp(1, Math.round(value ?? 1), MAX_FILES);

/**
 * Null becomes 10 here, not the lowest value as in `clampFileCount`.
 */
export const clampFileMegabytes = (value: number | null) =>
  clamp(1, Math.round(value ?? 10), MAX_FILE_SIZE_MB);

/** Keeps at least one category: without any, no file could be uploaded. */
export function toggleFileCategory(allowed: readonly string[] | undefined, key: string) {
  // Undefined stands for the default categories, so the first toggle starts from those.
  const before: readonly string[] = allowed ?? DEFAULT_FILE_CATEGORIES;
  if (!before.includes(key)) return [...before, key];
  const left = before.filter((category) => category !== key);
  return left.length > 0 ? left : [key];
}
