/** Questions of type NOTA: a rating by stars, or by a number up to a maximum. */
import type { FormQuestion } from '../records/formRecords';
import { decimalPlacesOf } from './decimals';

export type NotaEntryMode = 'ESTRELAS' | 'NUMERICO';

/** Rating settings of a question. */
export type RatingSettings = Partial<
  Pick<FormQuestion, 'nota_modo_entrada' | 'nota_maxima' | 'nota_permite_decimal' | 'nota_casas_decimais'>
>;

/**
 * Both bounds are inclusive. `decimalPlaces` is 0 exactly when `allowDecimal` is false.
 */
export interface NotaInputRules {
  mode: NotaEntryMode;
  min: number;
  max: number;
  allowDecimal: boolean;
  decimalPlaces: number;
}

const DEFAULT_MAX = 5;
const MAX_DECIMAL_PLACES = 4;
/**
 * Highest maximum for numeric ratings, applied by `validateNotaConfig` while `enforceNewLimits` is
 * on.
 */
const MAX_NUMERIC_SCALE = 1000;

/**
 * Ignores case and outer spaces, and is undefined if no mode is set, so that callers choose their
 * own default.
 */
const ratingEntryModeOf = (config: RatingSettings) => config.nota_modo_entrada?.trim().toUpperCase();

const isValidDecimalPlaceCount = (places: number) =>
  Number.isInteger(places) && places >= 0 && places <= MAX_DECIMAL_PLACES;

/** Replaces invalid settings by defaults, as a saved question must always be answerable. */
export function notaInputRules(question: RatingSettings): NotaInputRules {
  const { nota_maxima } = question;
  // A missing, zero or negative maximum becomes 5. Other limits aren't applied here, so a star
  // rating saved with a maximum of 11 keeps it.
  const max = nota_maxima && nota_maxima > 0 ? nota_maxima : DEFAULT_MAX;
  // Any other mode, even an unknown one, is treated as numeric, whereas `validateNotaConfig`
  // refuses it.
  if (ratingEntryModeOf(question) === 'ESTRELAS') {
    return { mode: 'ESTRELAS', min: 1, max, allowDecimal: false, decimalPlaces: 0 };
  }
  const decimalPlaces = maxRatingDecimalPlaces(question);
  return { mode: 'NUMERICO', min: 0, max, allowDecimal: decimalPlaces > 0, decimalPlaces };
}

/**
 * An explicit false wins over the number of places. Otherwise a missing or invalid number becomes
 * 4, while 0 is valid and turns decimals off even if the flag allows them.
 */
function maxRatingDecimalPlaces({ nota_permite_decimal, nota_casas_decimais }: RatingSettings): number {
  if (nota_permite_decimal === false) return 0;
  const places = nota_casas_decimais ?? MAX_DECIMAL_PLACES;
  return isValidDecimalPlaceCount(places) ? places : MAX_DECIMAL_PLACES;
}

type RefusalCode = 'INVALID_NOTA_CONFIG' | 'INVALID_RATING_MAX' | 'INVALID_NOTA_MAX';

/**
 * Check `valid` first: it decides whether the result has an error code or the completed settings.
 */
export type NotaConfigCheck =
  { valid: false; code: RefusalCode; message: string } | { valid: true; normalized: NormalizedNotaConfig };

interface NormalizedNotaConfig {
  nota_modo_entrada: NotaEntryMode;
  nota_maxima: number;
  nota_permite_decimal: boolean;
  nota_casas_decimais: number;
}

function rejectRatingSettings(message: string, code: RefusalCode = 'INVALID_NOTA_CONFIG'): NotaConfigCheck {
  return { valid: false, code, message };
}

/**
 * Strict, for the form builder. Without `enforceNewLimits`, a maximum that was saved before the limit existed is
 * accepted.
 */
export function validateNotaConfig(
  config: RatingSettings,
  { enforceNewLimits = true } = {},
): NotaConfigCheck {
  const mode = ratingEntryModeOf(config) ?? 'NUMERICO';
  if (mode !== 'ESTRELAS' && mode !== 'NUMERICO') {
    return rejectRatingSettings('Modo de entrada da nota inválido. Utilize ESTRELAS ou NUMERICO.');
  }
  // The default replaces a missing maximum but not 0, which the next line refuses.
  const max = config.nota_maxima ?? DEFAULT_MAX;
  if (max <= 0) return rejectRatingSettings('A nota máxima deve ser maior que zero.');
  return mode === 'ESTRELAS'
    ? validateStarRatingConfig(config, max)
    : validateNumericRatingConfig(config, max, enforceNewLimits);
}

/**
 * Unlike `notaInputRules`, this refuses a bad number of stars instead of keeping it.
 */
function validateStarRatingConfig(config: RatingSettings, max: number): NotaConfigCheck {
  if (!Number.isInteger(max) || max < 2 || max > 10) {
    const message = 'A quantidade de estrelas da Classificação deve ser um número inteiro entre 2 e 10.';
    return rejectRatingSettings(message, 'INVALID_RATING_MAX');
  }
  // This check and the next refuse truthy values, so a missing setting passes just like false or
  // 0.
  if (config.nota_permite_decimal)
    return rejectRatingSettings('Classificação por estrelas não permite valores decimais.');
  if (config.nota_casas_decimais) {
    return rejectRatingSettings('Classificação por estrelas exige 0 casas decimais.');
  }
  return {
    valid: true,
    normalized: {
      nota_modo_entrada: 'ESTRELAS',
      nota_maxima: max,
      nota_permite_decimal: false,
      nota_casas_decimais: 0,
    },
  };
}

function validateNumericRatingConfig(
  config: RatingSettings,
  max: number,
  enforceNewLimits: boolean,
): NotaConfigCheck {
  // Skipped for saved forms, so a maximum of 1500 from before the limit still works offline.
  if (enforceNewLimits && max > MAX_NUMERIC_SCALE) {
    const message = `A nota máxima da Nota Numérica não pode ser maior que ${MAX_NUMERIC_SCALE}.`;
    return rejectRatingSettings(message, 'INVALID_NOTA_MAX');
  }
  // 7.125 is refused here. So is NaN, which passes the comparisons above but counts as having
  // infinitely many decimal places.
  if (decimalPlacesOf(max) > 2)
    return rejectRatingSettings('A nota máxima suporta no máximo 2 casas decimais.');

  const { nota_casas_decimais: givenPlaces } = config;
  // Each setting is derived from the other if it is missing. With 0 places and no flag, decimals
  // aren't allowed; with neither, they are allowed with 2 places; with the flag false and no
  // places, the number becomes 0.
  const allowDecimal = config.nota_permite_decimal ?? givenPlaces !== 0;
  const places = givenPlaces ?? (allowDecimal ? 2 : 0);
  if (!isValidDecimalPlaceCount(places))
    return rejectRatingSettings('A precisão decimal deve ser um número inteiro entre 0 e 4.');
  // This check and the next keep both settings consistent: decimals are allowed exactly when there
  // is at least one place.
  if (!allowDecimal && places !== 0) {
    return rejectRatingSettings('Quando decimais não são permitidos, as casas decimais devem ser 0.');
  }
  if (allowDecimal && places === 0) {
    return rejectRatingSettings('Quando decimais são permitidos, informe de 1 a 4 casas decimais.');
  }
  return {
    valid: true,
    normalized: {
      nota_modo_entrada: 'NUMERICO',
      nota_maxima: max,
      nota_permite_decimal: allowDecimal,
      nota_casas_decimais: places,
    },
  };
}

/** Questions without any rating settings were saved before such settings existed, and are supported. */
export function isNotaConfigSupportedOffline(question: RatingSettings): boolean {
  const { nota_modo_entrada, nota_permite_decimal, nota_casas_decimais } = question;
  // `nota_maxima` is left out on purpose of this list, so a question with just a maximum counts as
  // having no settings. Null differs from undefined here and leads to validation.
  const settings = [nota_modo_entrada, nota_permite_decimal, nota_casas_decimais];
  return (
    settings.every((setting) => setting === undefined) ||
    validateNotaConfig(question, { enforceNewLimits: false }).valid
  );
}

type NotaValueRefusal =
  'NOT_A_NUMBER' | 'OUT_OF_RANGE_STARS' | 'DECIMAL_NOT_ALLOWED' | 'OUT_OF_RANGE' | 'PRECISION_EXCEEDED';

export type NotaValueCheck =
  { valid: true; reason: null; message: null } | { valid: false; reason: NotaValueRefusal; message: string };

const VALID_VALUE: NotaValueCheck = { valid: true, reason: null, message: null };

function rejectRatingValue(reason: NotaValueRefusal, message: string): NotaValueCheck {
  return { valid: false, reason, message };
}

/** `typed` is the text in the field: "7,0" has a decimal place that the number 7 doesn't show. */
export function validateNotaValue(question: RatingSettings, value: number, typed = ''): NotaValueCheck {
  // This must come first: comparisons with NaN are false, so NaN would pass the range check below.
  if (!Number.isFinite(value)) return rejectRatingValue('NOT_A_NUMBER', 'Informe um valor numérico válido.');
  // Uses the lenient rules, so a question with invalid settings can still be answered.
  const { mode, min, max, allowDecimal, decimalPlaces } = notaInputRules(question);
  const isOutOfRange = value < min || value > max;
  const text = typed.trim();
  // Takes the larger count, as the number and the text can differ. Closing zeros don't count:
  // “7,10” has one place. Text that is no number counts as infinitely many.
  const places = Math.max(decimalPlacesOf(value), text ? decimalPlacesOf(text) : 0);

  if (mode === 'ESTRELAS') {
    if (isOutOfRange || !Number.isInteger(value)) {
      return rejectRatingValue(
        'OUT_OF_RANGE_STARS',
        `Selecione uma classificação inteira de 1 a ${max} estrelas.`,
      );
    }
    // The value is whole at this point, so this refuses text that shows a fraction or is no
    // number. “3,0” passes.
    return places > 0
      ? rejectRatingValue(
          'DECIMAL_NOT_ALLOWED',
          'Classificação por estrelas aceita somente valores inteiros.',
        )
      : VALID_VALUE;
  }
  if (isOutOfRange) {
    return rejectRatingValue('OUT_OF_RANGE', `Informe uma nota entre 0 e ${String(max).replace('.', ',')}.`);
  }
  if (!allowDecimal) {
    // Stricter than for stars: any point or comma in the text is refused, so “3,0” fails although
    // its value is whole.
    return !Number.isInteger(value) || /[.,]/.test(text)
      ? rejectRatingValue('DECIMAL_NOT_ALLOWED', 'Esta nota aceita somente números inteiros.')
      : VALID_VALUE;
  }
  if (places > decimalPlaces) {
    const allowed = decimalPlaces === 1 ? '1 casa decimal' : `${decimalPlaces} casas decimais`;
    return rejectRatingValue('PRECISION_EXCEEDED', `Informe no máximo ${allowed}.`);
  }
  return VALID_VALUE;
}

/**
 * Without `typed`, as when scoring a stored answer, the number alone decides.
 */
export function isNotaValueValid(question: RatingSettings, value: number, typed?: string): boolean {
  return validateNotaValue(question, value, typed).valid;
}
