/*
 * Checks that 14 digits are regrouped whatever their punctuation, while 13 or 15 leave the text
 * unchanged.
 */
import { expect, test } from 'vitest';
import { formatCnpj } from './cnpj';

test.each([
  ['12345678000195', '12.345.678/0001-95'],
  ['12345678/0001.95', '12.345.678/0001-95'],
  ['12.345.678/0001-9', '12.345.678/0001-9'],
  ['12.345.678/0001-951', '12.345.678/0001-951'],
])('formats the tax number %s as %s', (text, written) => {
  expect(formatCnpj(text)).toBe(written);
});
