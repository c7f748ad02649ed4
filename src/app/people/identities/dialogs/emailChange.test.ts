/*
 * Checks isValidEmailChange with a valid change and with variants that spoil it in one respect.
 */
import { expect, test } from 'vitest';
import { EMAIL_CHANGE_WORD, isValidEmailChange } from './emailChange';

/**
 * Valid as it stands, so a row that overrides one field fails because of that field alone.
 */
const change = { email: 'nova@sabia.example', motivo: 'Casamento', confirmacao: EMAIL_CHANGE_WORD };

test.each([
  ['everything is valid', {}, true],
  ['only spaces and capital letters differ', { email: ' Ana@Sabia.example ' }, false],
  ['the domain is incomplete', { email: 'nova@sabia.' }, false],
  ['it contains two @ signs', { email: 'nova@sabia@x.example' }, false],
  ['the reason is blank', { motivo: '  ' }, false],
  ['the reason is too long', { motivo: 'a'.repeat(501) }, false],
  ['the confirmation ends with a space', { confirmacao: 'ALTERAR EMAIL ' }, false],
  ['the confirmation is in small letters', { confirmacao: 'alterar email' }, false],
])('whether an e-mail address can be changed if %s (expected: $2)', (_case, given, expected) => {
  expect(isValidEmailChange({ ...change, ...given }, 'ana@sabia.example')).toBe(expected);
});
