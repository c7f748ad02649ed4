import { expect, test } from 'vitest';
import { formatNumberPtBr, formatPoints } from './numbers';

test.each([
  ['2,5', '2,5'],
  [1234.56789, '1.234,5679'],
  [-0, '0'],
  ['  ', '  '],
  ['sete', 'sete'],
  [null, ''],
])('the number %j reads "%s"', (value, text) => {
  expect(formatNumberPtBr(value)).toBe(text);
});

test.each([
  [1, '1 ponto'],
  [-1, '-1 ponto'],
  ['1,5', '1,5 pontos'],
  [0, '0 pontos'],
  ['muitos', '0 pontos'],
  [undefined, '0 pontos'],
])('%j is worth "%s"', (value, text) => {
  expect(formatPoints(value)).toBe(text);
});
