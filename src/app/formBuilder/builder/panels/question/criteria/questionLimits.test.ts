/*
 * Checks how the settings of rating and file questions are converted and limited, with the edge
 * values that are easy to break: null, zero, fractions and numbers above the maximum.
 */
import { expect, it } from 'vitest';
import {
  clampFileCount,
  clampFileMegabytes,
  switchRatingMode,
  toggleFileCategory,
  toggleRatingDecimals,
} from './questionLimits';

// Stars are whole numbers up to 10, so 7.5 rounds to 8 and 1000 is cut to 10. A null maximum
// becomes 5 stars, or 10 as a number.
it.each([
  ['from a number to stars', 'ESTRELAS', 7.5, { nota_maxima: 8, nota_casas_decimais: 0 }],
  [
    'from a number up to 1000 to ten stars',
    'ESTRELAS',
    1000,
    { nota_maxima: 10, nota_permite_decimal: false },
  ],
  ['from no number to five stars', 'ESTRELAS', null, { nota_maxima: 5 }],
  ['from stars to a number', 'NUMERICO', 8, { nota_maxima: 8, nota_permite_decimal: true }],
  ['from no maximum to a number up to ten', 'NUMERICO', null, { nota_maxima: 10, nota_casas_decimais: 2 }],
] as const)('converts the scale of a rating question %s', (_what, mode, nota_maxima, settings) => {
  // `toMatchObject` ignores additional fields, so a row lists just the settings it is about.
  expect(switchRatingMode(mode, { nota_maxima })).toMatchObject({ nota_modo_entrada: mode, ...settings });
});

it('allowing decimals in a rating question sets two decimal places, unless some were set before', () => {
  const rating = { nota_modo_entrada: 'NUMERICO', nota_permite_decimal: true } as const;
  expect(toggleRatingDecimals(true, { ...rating, nota_casas_decimais: 3 })).toMatchObject({
    nota_casas_decimais: 3,
  });
  // Zero places counts as not set, so 2 is used.
  expect(toggleRatingDecimals(true, { ...rating, nota_casas_decimais: 0 })).toMatchObject({
    nota_casas_decimais: 2,
  });
  expect(toggleRatingDecimals(false, rating)).toEqual({
    nota_permite_decimal: false,
    nota_casas_decimais: 0,
  });
});

it('limits a file question to 20 files of 25 MB, and requires at least one file type', () => {
  // 0 rises to 1, 50 falls to 20, and null counts as 1.
  expect([0, 50, null, 3].map(clampFileCount)).toEqual([1, 20, 1, 3]);
  expect([100, null].map(clampFileMegabytes)).toEqual([25, 10]);
  expect(toggleFileCategory(['PDF', 'XML'], 'PDF')).toEqual(['XML']);
  // Taking away the last category leaves the list as it was.
  expect(toggleFileCategory(['XML'], 'XML')).toEqual(['XML']);
  expect(toggleFileCategory(['XML'], 'PDF')).toEqual(['XML', 'PDF']);
});
