import { expect, test } from 'vitest';
import { EMAIL_CHANGE_WORD, isValidEmailChange } from './emailChange';

const change = { email: 'nova@sabia.example', motivo: 'Casamento', confirmacao: EMAIL_CHANGE_WORD };

test.each([
  ['all is said', {}, true],
  ['only letter case and blanks differ', { email: ' Ana@Sabia.example ' }, false],
  ['the domain has no end', { email: 'nova@sabia.' }, false],
  ['there are two signs', { email: 'nova@sabia@x.example' }, false],
  ['the reason is blank', { motivo: '  ' }, false],
  ['the reason is too long', { motivo: 'a'.repeat(501) }, false],
  ['the words end with a blank', { confirmacao: 'ALTERAR EMAIL ' }, false],
  ['the words are small', { confirmacao: 'alterar email' }, false],
])('whether somebody signs in by another e-mail when %s', (_case, given, expected) => {
  expect(isValidEmailChange({ ...change, ...given }, 'ana@sabia.example')).toBe(expected);
});
