/*
 * Passes errors of the HTTP client, the browser and the program to `errorText`, `fieldErrorsOf`
 * and `normaliseError`, and fixes the sentence or structure that each returns. `refusal` builds an
 * error with a response, and `invalid` puts validation details into one. An `AxiosError` built
 * without them has no response, which is what makes it a network error.
 */
import { AxiosError, type AxiosResponse } from 'axios';
import { expect, test } from 'vitest';
import { errorText, fieldErrorsOf, normaliseError } from './errors';

function refusal(status: number, data: unknown): AxiosError {
  // The fifth argument is the response. The cast suffices because the tested functions read only
  // its `status` and `data`.
  return new AxiosError('Request failed', undefined, undefined, null, { status, data } as AxiosResponse);
}

const invalid = (details: unknown) =>
  refusal(422, { error: { code: 'VALIDATION_ERROR', message: 'Dados inválidos.', details } });

// In the first row, flattening removes the empty list of `nome`, so the message of `email` comes
// first, ahead of `formErrors`. The `NotReadableError` row depends on its name being checked
// before the general rule for a `DOMException`.
test.each<[unknown, string]>([
  [
    invalid({ fieldErrors: { nome: [], email: ['Invalid email'] }, formErrors: ['Outro'] }),
    'Informe um e-mail válido.',
  ],
  [
    invalid({ fieldErrors: {}, formErrors: ['', 'String must contain at least 2 character(s)'] }),
    'Informe pelo menos 2 caracteres.',
  ],
  [invalid({ tentativas: 3 }), 'Dados inválidos.'],
  [refusal(403, { error: { message: { text: 'Acesso negado' } } }), 'Não foi possível concluir a operação.'],
  [refusal(502, '<html>'), 'Não foi possível concluir a operação.'],
  [
    new AxiosError('timeout'),
    'Não foi possível comunicar com o servidor. Verifique sua conexão e tente novamente.',
  ],
  [
    Object.assign(new AxiosError('timeout', AxiosError.ETIMEDOUT), { isSave: true }),
    'O servidor ainda não respondeu. O que foi enviado ainda pode chegar: confira antes de tentar novamente.',
  ],
  [new Error('String must contain at least 1 character(s)'), 'Campo obrigatório.'],
  [new Error(''), 'Não foi possível concluir a operação.'],
  [new TypeError('x is not a function'), 'Não foi possível concluir a operação.'],
  [new RangeError('Invalid time value'), 'Não foi possível concluir a operação.'],
  [new DOMException('The quota has been exceeded.'), 'Não foi possível concluir a operação.'],
  [
    new DOMException('A requested file could not be read.', 'NotReadableError'),
    'Não foi possível ler o arquivo. Se ele estiver na nuvem, baixe-o e escolha-o de novo.',
  ],
  ['text', 'Não foi possível concluir a operação.'],
])('shows the error “%s” to the user as “%s”', (failure, sentence) => {
  expect(errorText(failure)).toBe(sentence);
});

test('assigns the server’s validation errors to the fields of a form', () => {
  // `cor` holds a plain string instead of a list, and both forms must work. `nome` has no message
  // and gets no entry, while `email` keeps only its first one.
  const fieldErrors = { nome: [], email: ['Invalid email', 'Outro'], cor: 'Informe uma cor válida.' };
  expect(fieldErrorsOf(invalid({ fieldErrors, formErrors: ['Outro'] }))).toEqual({
    email: 'Informe um e-mail válido.',
    cor: 'Informe uma cor válida.',
  });
  expect(fieldErrorsOf(refusal(502, '<html>'))).toEqual({});
});

test('reads from the server’s error which permissions need others that are missing', () => {
  // Only the first entry survives, trimmed and without its blank and null codes. The second lacks
  // nothing, the third names no permission, and the last isn't a record.
  const details = [
    { permission: ' USUARIOS_EDITAR ', missing: ['USUARIOS_VISUALIZAR', ' ', null] },
    { permission: 'PERFIS_EDITAR', missing: [] },
    { permission: '', missing: ['X'] },
    'text',
  ];
  const failure = refusal(422, {
    error: { code: 'INVALID_PERMISSION_DEPENDENCIES', message: 'Faltam.', details },
  });
  expect(normaliseError(failure)).toEqual({
    status: 422,
    code: 'INVALID_PERMISSION_DEPENDENCIES',
    message: 'Faltam.',
    details,
    dependencyIssues: [{ permission: 'USUARIOS_EDITAR', missing: ['USUARIOS_VISUALIZAR'] }],
  });
});

test('distinguishes network errors from refusals by the server and errors in the program', () => {
  expect(normaliseError(new AxiosError('x')).isNetworkError).toBe(true);
  // Without an `error` object in the body, the result has neither `code` nor `details`.
  expect(normaliseError(refusal(500, null))).toEqual({
    status: 500,
    message: 'Não foi possível concluir a operação.',
  });
  expect(normaliseError(new Error('x'))).toEqual({ message: 'x', isNetworkError: false });
});
