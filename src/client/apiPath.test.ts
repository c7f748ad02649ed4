import { expect, test } from 'vitest';
import { apiPath } from './apiPath';

test.each([
  ['7f3c', '/usuarios/7f3c/foto'],
  ['../auth/sessions', '/usuarios/..%2Fauth%2Fsessions/foto'],
  ['a?b#c', '/usuarios/a%3Fb%23c/foto'],
])('the id %s stays one segment', (id, path) => {
  expect(apiPath`/usuarios/${id}/foto`).toBe(path);
});

test.each(['', '.', '..'])('an id "%s" that would change the path is refused', (id) => {
  expect(() => apiPath`/usuarios/${id}`).toThrow('Endereço inválido.');
});
