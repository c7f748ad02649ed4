/*
 * Checks the names that auditEventName gives to requests, with one table row for each combination
 * of method and route pattern. An undefined name in a row means that the request must not be
 * recorded.
 */
import { expect, it } from 'vitest';
import { auditEventName } from './eventNames';

it.each([
  ['POST', '/auth/trocar-portal', 'LOGIN_TROCAR_PORTAL'],
  ['PUT', '/perfis/:id/permissoes', 'PERMISSOES_ALTERAR'],
  ['POST', '/perfis/:id/usuarios/vincular-lote', 'USUARIOS_VINCULAR_LOTE'],
  ['POST', '/usuarios', 'CRIAR'],
  ['GET', '/usuarios', undefined],
  ['POST', '/alvos/por-ids', undefined],
  ['PUT', '/ui-preferences/:screen/:preference', undefined],
])('the request %s %s appears in the audit trail as %s (or not at all)', (method, route, acao) => {
  // The optional chaining turns the null of an unrecorded request into undefined, since toBe would
  // tell the two apart.
  expect(auditEventName(method, route)?.acao).toBe(acao);
});
