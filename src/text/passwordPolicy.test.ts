/*
 * Checks the errors and the hint for a new password under two policies that share their lengths:
 * one requires no kind of character, the other all four. The expected texts are spelled out here
 * rather than imported, so a changed wording in the policy fails these tests.
 */
import { expect, test } from 'vitest';
import { describePasswordPolicy, PasswordPolicyCheck, type PasswordRequirements } from './passwordPolicy';

const lenient: PasswordRequirements = {
  min_length: 8,
  max_length: 20,
  max_utf8_bytes: 40,
  require_uppercase: false,
  require_lowercase: false,
  require_number: false,
  require_symbol: false,
};
const strict = {
  ...lenient,
  require_uppercase: true,
  require_lowercase: true,
  require_number: true,
  require_symbol: true,
};

const TOO_SHORT = 'Sua senha deve ter pelo menos 8 caracteres.';
const TOO_LONG = 'A senha informada é muito longa. Escolha uma senha mais curta.';
const NO_UPPERCASE = 'Inclua pelo menos uma letra maiúscula.';
const NO_LOWERCASE = 'Inclua pelo menos uma letra minúscula.';
const NO_NUMBER = 'Inclua pelo menos um número.';
const NO_SYMBOL = 'Inclua pelo menos um símbolo ou caractere especial.';

// Eight emoji count as eight characters but take 32 bytes, so they pass a limit of 40 and fail one
// of 30. Twenty-one é break both maximums, 21 > 20 and 42 > 40, yet give one error. ٣ counts as a
// number and € as a symbol; a space is no symbol.
test.each<[string, PasswordRequirements | undefined, string[]]>([
  ['   ', strict, ['Informe a nova senha.']],
  ['x', undefined, []],
  ['😀😀😀😀😀😀😀😀', lenient, []],
  ['😀😀😀😀😀😀😀😀', { ...lenient, max_utf8_bytes: 30 }, [TOO_LONG]],
  ['é'.repeat(21), lenient, [TOO_LONG]],
  ['Éç٣€Éç٣€', strict, []],
  ['Senha 1234', strict, [NO_SYMBOL]],
  ['Senha_1234', strict, []],
  ['Senha-', strict, [TOO_SHORT, NO_NUMBER]],
  ['12345678', strict, [NO_UPPERCASE, NO_LOWERCASE, NO_SYMBOL]],
])('checking the new password %j returns the errors $2', (password, requirements, messages) => {
  expect(PasswordPolicyCheck(password, requirements)).toEqual(messages);
});

test('the hint for a new password names the minimum length and the required characters', () => {
  expect(describePasswordPolicy(null)).toBe('Carregando requisitos da senha...');
  expect(describePasswordPolicy(lenient)).toBe(TOO_SHORT);
  expect(describePasswordPolicy(strict)).toBe(
    `${TOO_SHORT} Pelo menos uma letra maiúscula. Pelo menos uma letra minúscula. Pelo menos um número. Pelo menos um símbolo ou caractere especial.`,
  );
});
