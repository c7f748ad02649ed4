/*
 * Checks which held permissions satisfy a requested one, first on plain lists and then on whole
 * sessions, where a global role also counts.
 */
import { expect, test } from 'vitest';
import type { SessionUser } from '../records/account';
import { sampleSession } from '../testBrowser';
import type { PermissionCode } from './permissionLists';
import { canViewAudit, grantsPermission, sessionHasExactPermission } from './permissions';

const sessionOf = (user: Partial<SessionUser>) =>
  sampleSession({ user: { ...sampleSession().user, ...user } });

// `TIPOS_LOCAIS_CRIAR` falls under `LOCAIS_GERENCIAR` despite its different prefix. `EXECUCOES`
// and `REVISOES` aren't managed areas, so their `_GERENCIAR` includes nothing else.
test.each<[string[] | undefined, PermissionCode, boolean]>([
  [['USUARIOS_GERENCIAR'], 'USUARIOS_EDITAR', true],
  [['LOCAIS_GERENCIAR'], 'TIPOS_LOCAIS_CRIAR', true],
  [['EXECUCOES_GERENCIAR'], 'EXECUCOES_INICIAR', false],
  [['REVISOES_GERENCIAR'], 'REVISOES_EXPORTAR', false],
  [['*'], 'EXECUCOES_INICIAR', true],
  [undefined, 'USUARIOS_EDITAR', false],
])('the permissions %j include the permission %s: %s', (held, code, expected) => {
  expect(grantsPermission(held, code)).toBe(expected);
});

test('the check for an exact permission accepts neither “*” nor users with a global role', () => {
  const code = 'AUDITORIA_VISUALIZAR';
  expect(sessionHasExactPermission(sessionOf({ permissoes: [code] }), code)).toBe(true);
  expect(sessionHasExactPermission(sessionOf({ permissoes: ['*'] }), code)).toBe(false);

  // Holds the very code, yet the exact check fails because it rules out global roles first.
  // `canViewAudit` accepts the role by itself.
  const support = sessionOf({ permissoes: [code], papeis_globais: ['SUPORTE'] });
  expect(sessionHasExactPermission(support, code)).toBe(false);
  expect(canViewAudit(support)).toBe(true);
});
