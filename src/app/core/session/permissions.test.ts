/*
 * Checks how held permissions answer for a requested one, when a change of session counts as a
 * change of access, and what a reloaded profile may alter.
 */
import { expect, test } from 'vitest';
import type { SessionUser } from '../../../client/records/account';
import { sampleSession } from '../../../client/testBrowser';
import {
  canViewAudit,
  grantsPermission,
  mergeProfileIntoSession,
  sessionAccessChanged,
  sessionHasExactPermission,
} from './permissions';

const sessionOf = (user: Partial<SessionUser>) =>
  sampleSession({ user: { ...sampleSession().user, ...user } });

// A right to manage doesn't cover everything that shares its prefix: `REVISOES_GERENCIAR` doesn't
// grant `REVISOES_ALTERAR`, yet `LOCAIS_GERENCIAR` reaches `TIPOS_LOCAIS_CRIAR`.
test.each([
  [['USUARIOS_GERENCIAR'], 'USUARIOS_EDITAR', true],
  [['LOCAIS_GERENCIAR'], 'TIPOS_LOCAIS_CRIAR', true],
  [['EXECUCOES_GERENCIAR'], 'EXECUCOES_INICIAR', false],
  [['REVISOES_GERENCIAR'], 'REVISOES_ALTERAR', false],
  [['*'], 'EXECUCOES_INICIAR', true],
  [undefined, 'USUARIOS_EDITAR', false],
])('%j grants %s: %s', (held, code, expected) => {
  expect(grantsPermission(held, code)).toBe(expected);
});

test('an exact right must be held by name, and a global role never holds one', () => {
  const code = 'AUDITORIA_VISUALIZAR';
  expect(sessionHasExactPermission(sessionOf({ permissoes: [code] }), code)).toBe(true);
  expect(sessionHasExactPermission(sessionOf({ permissoes: ['*'] }), code)).toBe(false);

  // Holds the code by name as well, so only the global role can explain the refusal.
  // `canViewAudit` still lets this user in.
  const support = sessionOf({ permissoes: [code], papeis_globais: ['SUPORTE'] });
  expect(sessionHasExactPermission(support, code)).toBe(false);
  expect(canViewAudit(support)).toBe(true);
});

test.each<[string, Partial<SessionUser>, boolean]>([
  ['the same rights in another order', { permissoes: ['B', 'A'], papeis_globais: [] }, false],
  ['another name', { nome: 'Ana Maria' }, false],
  ['a right less', { permissoes: ['A'] }, true],
  ['a right in place of another', { permissoes: ['A', 'C'] }, true],
  ['another Portal', { empresa_id: 'outro' }, true],
  ['a new administrator', { portal_admin: true }, true],
])('access after %s: changed = %s', (_case, change, expected) => {
  // Each case lists only what differs from this state, so a new name alone leaves the permissions
  // equal.
  const before = { permissoes: ['A', 'B'] };
  expect(sessionAccessChanged(sessionOf(before), sessionOf({ ...before, ...change }))).toBe(expected);
});

test('a profile without rights takes them away, and never moves the session to another person', () => {
  const { user } = mergeProfileIntoSession(sessionOf({ permissoes: ['A'] }), {
    ...sampleSession().user,
    id: 'bruno',
    empresa_id: 'outro',
    nome: 'Ana Maria',
    telefone: null,
  });
  // The ids are those of the session, although the profile names `bruno` and `outro`. The name and
  // the empty permissions come from the profile.
  expect(user).toMatchObject({ id: 'ana', empresa_id: 'portal', nome: 'Ana Maria', permissoes: [] });
});
