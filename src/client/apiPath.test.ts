/*
 * Checks that `apiPath` encodes an id's slashes, question marks and hashes into one path segment,
 * and throws for ids that encoding alone can't make harmless.
 */
import { expect, test } from 'vitest';
import { apiPath } from './apiPath';

test.each([
  ['7f3c', '/usuarios/7f3c/foto'],
  ['../auth/sessions', '/usuarios/..%2Fauth%2Fsessions/foto'],
  ['a?b#c', '/usuarios/a%3Fb%23c/foto'],
])('escapes the id %s, so that it stays one segment of the path', (id, path) => {
  expect(apiPath`/usuarios/${id}/foto`).toBe(path);
});

test.each(['', '.', '..'])('refuses the id “%s”, as it would change the path', (id) => {
  expect(() => apiPath`/usuarios/${id}`).toThrow('Endereço inválido.');
});
