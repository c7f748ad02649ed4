/*
 * Checks how byte counts are written and at which values a Portal form becomes savable.
 */
import { expect, it } from 'vitest';
import { formatByteSize } from './byteSize';
import { canSavePortal, portalFormValues } from './portalForm';

// The texts use a dot for thousands and a comma for decimals. TB is the last unit, so 2048 TB
// isn't carried further.
it.each([
  [0, '0 B'],
  [1023, '1.023 B'],
  [1536, '1,5 KB'],
  [1024 ** 2, '1 MB'],
  [2048 * 1024 ** 4, '2.048 TB'],
])('shows a size of %s bytes as %s', (bytes, text) => {
  expect(formatByteSize(bytes)).toBe(text);
});

it.each([
  ['a CNPJ of digits only', {}, true],
  ['a CNPJ with dots', { cnpj: '12.345.678/0001-95' }, true],
  ['a CNPJ that lacks a digit', { cnpj: '1234567800019' }, false],
  ['a name of one letter', { nome: ' A ' }, false],
  ['500 attachments per target', { alvo_anexo_quantidade_max: 500 }, true],
  ['501 attachments per target', { alvo_anexo_quantidade_max: 501 }, false],
  ['no attachments per target', { alvo_anexo_quantidade_max: 0 }, false],
])('whether a Portal with %s can be saved (expected: $2)', (_what, changes, canBeSaved) => {
  // The changes are spread last, so each case spoils or varies one field of an otherwise valid
  // form.
  const values = { ...portalFormValues(null), nome: 'Sabiá', cnpj: '12345678000195', ...changes };
  expect(canSavePortal(values)).toBe(canBeSaved);
});
