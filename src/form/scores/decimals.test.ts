/*
 * Checks rounding and the counting of decimal places at values where binary fractions or number
 * formats cause trouble, such as 1.005, 1.5e-7 and negative zero.
 */
import { expect, it } from 'vitest';
import { decimalPlacesOf, roundDecimalHalfUp } from './decimals';

it.each([
  [1.005, 2, 1.01],
  [-2.345, 2, -2.35],
  [2.00005, 4, 2.0001],
  [2.00004, 4, 2],
  [1.5e-7, 4, 0],
  [-0.001, 2, 0],
  [1e21, 2, 1e21],
  [12, 0, 12],
])('rounds %d half up to %i decimal places: %d', (value, places, expected) => {
  // `toBe` tells -0 from 0, so the row for -0.001 also proves that no negative zero is returned.
  expect(roundDecimalHalfUp(value, places)).toBe(expected);
});

it('rounding null returns null, and rounding NaN throws an error', () => {
  expect(roundDecimalHalfUp(null, 2)).toBeNull();
  expect(() => roundDecimalHalfUp(Number.NaN, 2)).toThrow('INVALID_ANSWER_SCORE');
});

// 1.5e-7 has one place plus seven from the exponent, which makes 8. In "1.234,5" the comma becomes
// a second point, so the text is no number.
it.each([
  ['1.50', 1],
  ['7,125', 3],
  ['0,00', 0],
  [100, 0],
  [1.5e-7, 8],
  ['1.234,5', Number.POSITIVE_INFINITY],
  ['', Number.POSITIVE_INFINITY],
])('counts the decimal places of %s without trailing zeros: %d', (value, expected) => {
  expect(decimalPlacesOf(value)).toBe(expected);
});
