/*
 * Checks both directions between numbers and Brazilian text: formatting with a comma before the
 * decimals, and reading what users type.
 */
import { expect, test } from 'vitest';
import { formatNumberPtBr, formatPoints, parseTypedNumber, parseTypedWholeNumber } from './numbers';

test.each([
  ['2,5', '2,5'],
  [1234.56789, '1.234,5679'],
  [-0, '0'],
  ['  ', '  '],
  ['sete', 'sete'],
  [null, ''],
])('formats the number %j as "%s"', (value, text) => {
  expect(formatNumberPtBr(value)).toBe(text);
});

// The singular depends on the absolute value, so -1 takes it too, while 0 and 1,5 take the plural.
test.each([
  [1, '1 ponto'],
  [-1, '-1 ponto'],
  ['1,5', '1,5 pontos'],
  [0, '0 pontos'],
  ['muitos', '0 pontos'],
  [undefined, '0 pontos'],
])('formats a score of %j as "%s"', (value, text) => {
  expect(formatPoints(value)).toBe(text);
});

// "1500.000" fails both ways: four digits before the point are no thousands group, yet the pattern
// for ambiguous numbers matches.
test.each([
  ['1.500', 1500, Number.NaN],
  ['129.600', 129_600, Number.NaN],
  [' -1.000.000 ', -1_000_000, Number.NaN],
  ['1.5', Number.NaN, 1.5],
  ['2,5', Number.NaN, 2.5],
  ['0.500', Number.NaN, 0.5],
  ['1500.000', Number.NaN, Number.NaN],
  ['1.500,5', Number.NaN, Number.NaN],
  ['12', 12, 12],
  ['007', 7, 7],
  ['1,50', Number.NaN, 1.5],
  ['-,0', Number.NaN, -0],
  ['-23,5505199', Number.NaN, -23.5505199],
  ['33,333333333333336', Number.NaN, 33.333333333333336],
  ['1,23456789012345678', Number.NaN, Number.NaN],
  ['2,000', Number.NaN, 2],
  ['-', Number.NaN, Number.NaN],
  ['12 sessões', Number.NaN, Number.NaN],
  ['0x10', Number.NaN, Number.NaN],
  ['1e3', Number.NaN, Number.NaN],
])('reads "%s" as %d in a field for whole numbers, and as %d in other fields', (typed, whole, number) => {
  // toBe compares with Object.is, so an expected NaN matches, and -0 differs from 0.
  expect(parseTypedWholeNumber(typed)).toBe(whole);
  expect(parseTypedNumber(typed)).toBe(number);
});
