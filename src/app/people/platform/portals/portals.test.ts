import { expect, it } from 'vitest';
import { formatByteSize } from './byteSize';
import { canSavePortal, portalFormValues } from './portalForm';

it.each([
  [0, '0 B'],
  [1023, '1.023 B'],
  [1536, '1,5 KB'],
  [1024 ** 2, '1 MB'],
  [2048 * 1024 ** 4, '2.048 TB'],
])('%s bytes read %s', (bytes, text) => {
  expect(formatByteSize(bytes)).toBe(text);
});

it.each([
  ['digits alone', {}, true],
  ['a number with its dots', { cnpj: '12.345.678/0001-95' }, true],
  ['a digit too few', { cnpj: '1234567800019' }, false],
  ['a name of one letter', { nome: ' A ' }, false],
  ['as many files as can be', { alvo_anexo_quantidade_max: 500 }, true],
  ['one more', { alvo_anexo_quantidade_max: 501 }, false],
  ['no files', { alvo_anexo_quantidade_max: 0 }, false],
])('a Portal with %s', (_what, changes, canBeSaved) => {
  const values = { ...portalFormValues(null), nome: 'Sabiá', cnpj: '12345678000195', ...changes };
  expect(canSavePortal(values)).toBe(canBeSaved);
});
