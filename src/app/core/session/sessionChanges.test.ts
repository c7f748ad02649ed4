/*
 * Checks when cached data has to be discarded after a session change, and which fields a reloaded
 * profile may overwrite.
 */
import { expect, test } from 'vitest';
import type { SessionUser } from '../../../client/records/account';
import { sampleSession } from '../../../client/testBrowser';
import { mergeProfileIntoSession, sessionAccessChanged } from './sessionChanges';

const sessionOf = (user: Partial<SessionUser>) =>
  sampleSession({ user: { ...sampleSession().user, ...user } });

test.each<[string, Partial<SessionUser>, boolean]>([
  ['the same permissions in another order', { permissoes: ['B', 'A'], papeis_globais: [] }, false],
  ['another name', { nome: 'Ana Maria' }, false],
  ['a lost permission', { permissoes: ['A'] }, true],
  ['a replaced permission', { permissoes: ['A', 'C'] }, true],
  ['another Portal', { empresa_id: 'outro' }, true],
  ['new rights as administrator', { portal_admin: true }, true],
])('a change of the session (%s) makes cached data outdated (expected: $2)', (_case, change, expected) => {
  // Swapping `B` for `C` keeps the count at two, so comparing sizes wouldn't notice it; the lookup
  // of each value does.
  const before = { permissoes: ['A', 'B'] };
  expect(sessionAccessChanged(sessionOf(before), sessionOf({ ...before, ...change }))).toBe(expected);
});

test('a reloaded profile updates the session’s permissions, but never the ids of user and Portal', () => {
  // The merge copies a fixed choice of fields, so the foreign `id` and `empresa_id` are dropped,
  // while `permissoes` is replaced as a whole and `A` disappears.
  const { user } = mergeProfileIntoSession(sessionOf({ permissoes: ['A'] }), {
    ...sampleSession().user,
    id: 'bruno',
    empresa_id: 'outro',
    nome: 'Ana Maria',
    telefone: null,
  });
  expect(user).toMatchObject({ id: 'ana', empresa_id: 'portal', nome: 'Ana Maria', permissoes: [] });
});
