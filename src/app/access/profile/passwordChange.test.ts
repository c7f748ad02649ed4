/*
 * Tests the validation and helper texts of the password change without rendering the form. The
 * table covers submission; the last test follows one form from typing through submission to a
 * corrected password.
 */
import { expect, it } from 'vitest';
import { clearFieldError, passwordHelperTexts, validatePasswordChange } from './passwordChange';

/**
 * Upper case is the one character rule switched on, so each bad password below breaks a single
 * rule: 'Curta' has 5 characters but a capital, 'minúsculas' has 10 but no capital.
 */
const requirements = {
  min_length: 8,
  max_length: 64,
  max_utf8_bytes: 72,
  require_uppercase: true,
  require_lowercase: false,
  require_number: false,
  require_symbol: false,
};
/**
 * Builds form values and also expected errors, as both have the same three keys.
 */
const change = (senha_atual: string, nova_senha: string, confirmar_nova_senha: string) => ({
  senha_atual,
  nova_senha,
  confirmar_nova_senha,
});

it.each([
  [change('', '', ''), change('Informe a senha atual.', 'Informe a nova senha.', 'Confirme a nova senha.')],
  [
    change('antiga', 'Curta', 'curta'),
    {
      nova_senha: 'Sua senha deve ter pelo menos 8 caracteres.',
      confirmar_nova_senha: 'A confirmação não confere com a nova senha.',
    },
  ],
  [change('antiga', 'minúsculas', 'minúsculas'), { nova_senha: 'Inclua pelo menos uma letra maiúscula.' }],
  [change('antiga', 'Caju com manga', 'Caju com manga'), {}],
])('submitting the password form with %o shows the errors %o', (values, errors) => {
  // toEqual ignores members that are undefined, so {} matches a result whose errors are all
  // undefined.
  expect(validatePasswordChange(values, requirements)).toEqual(errors);
});

it('shows hints below empty password fields, and errors after the form was submitted', () => {
  const values = change('', 'Curta', '');
  const submitted = validatePasswordChange(values, requirements);
  expect(passwordHelperTexts(values, {}, requirements)).toMatchObject({
    senha_atual: { text: 'Informe sua senha atual.', isError: false },
    nova_senha: { text: 'Sua senha deve ter pelo menos 8 caracteres.', isError: true },
    confirmar_nova_senha: { text: 'Repita exatamente a nova senha.', isError: false },
  });
  // The confirmation is still empty, so its error can only come from the submission.
  expect(passwordHelperTexts(values, submitted, requirements).confirmar_nova_senha.isError).toBe(true);

  // Clearing the new password's error clears the confirmation's too, which leaves just the one for
  // the current password.
  const left = clearFieldError(submitted, 'nova_senha');
  expect(passwordHelperTexts(change('', 'Caju com manga', ''), left, requirements)).toMatchObject({
    senha_atual: { text: 'Informe a senha atual.', isError: true },
    nova_senha: { isError: false },
    confirmar_nova_senha: { isError: false },
  });
});
