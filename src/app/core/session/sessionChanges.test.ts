import { expect, test } from 'vitest';
import type { SessionUser } from '../../../client/records/account';
import { sampleSession } from '../../../client/testBrowser';
import { mergeProfileIntoSession, sessionAccessChanged } from './sessionChanges';

const sessionOf = (user: Partial<SessionUser>) =>
  sampleSession({ user: { ...sampleSession().user, ...user } });

test.each<[string, Partial<SessionUser>, boolean]>([
  ['the same rights in another order', { permissoes: ['B', 'A'], papeis_globais: [] }, false],
  ['another name', { nome: 'Ana Maria' }, false],
  ['a right less', { permissoes: ['A'] }, true],
  ['a right in place of another', { permissoes: ['A', 'C'] }, true],
  ['another Portal', { empresa_id: 'outro' }, true],
  ['a new administrator', { portal_admin: true }, true],
])('access after %s: changed = %s', (_case, change, expected) => {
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
  expect(user).toMatchObject({ id: 'ana', empresa_id: 'portal', nome: 'Ana Maria', permissoes: [] });
});
