/*
 * Checks the two ways of reading rating settings: the lenient one replaces bad values by defaults
 * for answering, and the strict one refuses them with an error code. The last table then checks
 * single ratings against the lenient rules, including the text as it was typed.
 */
import { describe, expect, it } from 'vitest';
import {
  isNotaConfigSupportedOffline,
  notaInputRules,
  validateNotaConfig,
  validateNotaValue,
} from './ratings';

/**
 * The decimal settings are left out here, so tests with these stars also cover missing values.
 */
const STARS = { nota_modo_entrada: 'ESTRELAS', nota_maxima: 5 };
const TENTHS = { nota_maxima: 7.5, nota_permite_decimal: true, nota_casas_decimais: 1 };
const HUNDREDTHS = { nota_maxima: 10, nota_permite_decimal: true, nota_casas_decimais: 2 };
const WHOLE = { nota_maxima: 10, nota_permite_decimal: false };

// After the settings come the expected mode, minimum, maximum and decimal places. In the last row
// both 9 places and the maximum of -1 are invalid, so the defaults 4 and 5 replace them.
it.each([
  ['no settings', {}, 'NUMERICO', 0, 5, 4],
  ['stars in lower case', { nota_modo_entrada: ' estrelas ', nota_maxima: 11 }, 'ESTRELAS', 1, 11, 0],
  ['decimals with 0 places', { nota_permite_decimal: true, nota_casas_decimais: 0 }, 'NUMERICO', 0, 5, 0],
  ['decimals without a number of places', { nota_permite_decimal: true }, 'NUMERICO', 0, 5, 4],
  ['too many decimal places', { nota_casas_decimais: 9, nota_maxima: -1 }, 'NUMERICO', 0, 5, 4],
])('derives the allowed ratings from the settings: %s', (_, config, mode, min, max, decimalPlaces) => {
  const allowDecimal = decimalPlaces > 0;
  expect(notaInputRules(config)).toEqual({ mode, min, max, allowDecimal, decimalPlaces });
});

describe('the settings of a rating', () => {
  // The last two rows contradict themselves: decimals are allowed with 0 places, or forbidden with
  // 2. 7.125 is refused for its three decimal places.
  it.each([
    [{ nota_modo_entrada: 'LETRAS' }, 'INVALID_NOTA_CONFIG'],
    [{ nota_maxima: 0 }, 'INVALID_NOTA_CONFIG'],
    [{ ...STARS, nota_maxima: 11 }, 'INVALID_RATING_MAX'],
    [{ ...STARS, nota_casas_decimais: 1 }, 'INVALID_NOTA_CONFIG'],
    [{ nota_maxima: 1500 }, 'INVALID_NOTA_MAX'],
    [{ nota_maxima: 7.125 }, 'INVALID_NOTA_CONFIG'],
    [{ nota_permite_decimal: true, nota_casas_decimais: 0 }, 'INVALID_NOTA_CONFIG'],
    [{ nota_permite_decimal: false, nota_casas_decimais: 2 }, 'INVALID_NOTA_CONFIG'],
  ])('refuses the rating settings %o with the error code %s', (config, code) => {
    expect(validateNotaConfig(config)).toMatchObject({ valid: false, code });
  });

  // Empty settings give 2 decimal places here, but 4 in `notaInputRules`. In the second row, 0
  // places without a flag imply that decimals aren't allowed.
  it.each([
    [
      {},
      { nota_modo_entrada: 'NUMERICO', nota_maxima: 5, nota_permite_decimal: true, nota_casas_decimais: 2 },
    ],
    [
      { nota_maxima: 8, nota_casas_decimais: 0 },
      { nota_maxima: 8, nota_permite_decimal: false },
    ],
    [STARS, { nota_modo_entrada: 'ESTRELAS', nota_permite_decimal: false, nota_casas_decimais: 0 }],
  ])('fills in missing values of the rating settings %o', (config, normalized) => {
    expect(validateNotaConfig(config)).toMatchObject({ valid: true, normalized });
  });

  // The limit of 1000 is lifted offline, but the limits for stars stay. 7.125 passes because a
  // maximum alone doesn't count as rating settings, so it isn't validated.
  it('offline, a form may have a maximum rating of 1500, but not of eleven stars', () => {
    expect(isNotaConfigSupportedOffline({ nota_modo_entrada: 'NUMERICO', nota_maxima: 1500 })).toBe(true);
    expect(isNotaConfigSupportedOffline({ ...STARS, nota_maxima: 11 })).toBe(false);
    expect(isNotaConfigSupportedOffline({ nota_maxima: 7.125 })).toBe(true);
  });
});

// “3,0” is fine for stars, as closing zeros don't count as decimal places, but a whole-number
// rating refuses any separator. “7,10” counts as one place for the same reason.
it.each([
  [STARS, 6, '', 'Selecione uma classificação inteira de 1 a 5 estrelas.'],
  [STARS, 0, '', 'Selecione uma classificação inteira de 1 a 5 estrelas.'],
  [STARS, 3, '3,0', null],
  [WHOLE, 3, '3,0', 'Esta nota aceita somente números inteiros.'],
  [WHOLE, 10.5, '', 'Informe uma nota entre 0 e 10.'],
  [TENTHS, 8, '', 'Informe uma nota entre 0 e 7,5.'],
  [TENTHS, 7.25, '', 'Informe no máximo 1 casa decimal.'],
  [HUNDREDTHS, 7.1, '7,10', null],
  [HUNDREDTHS, 7.125, '7,125', 'Informe no máximo 2 casas decimais.'],
  [HUNDREDTHS, Number.NaN, '-', 'Informe um valor numérico válido.'],
])('with the settings %o, rating %d typed as “%s” gives the error %s', (question, value, typed, message) => {
  // A valid rating has the message null, so null in the table means that it is accepted.
  expect(validateNotaValue(question, value, typed).message).toBe(message);
});
