import { expect, it } from 'vitest';
import type { OperationalLink } from '../../../client/records/people/user';
import { teamPath } from '../shared/teamPath';
import { toUserListParams } from './list/userFilters';

it.each([
  ['active people', { status: 'ATIVO' }, { status: 'ATIVO', estrutura: 'TODOS' }],
  ['no choice', {}, { status: 'TODOS', estrutura: 'TODOS' }],
  [
    'both of two opposites',
    { status: 'ATIVO,INATIVO', estrutura: 'SEM_VINCULO,COM_VINCULO' },
    { status: 'TODOS', estrutura: 'TODOS' },
  ],
  [
    'anybody in a team, and these teams',
    { estrutura: 'a,COM_VINCULO' },
    { status: 'TODOS', estrutura: 'COM_VINCULO' },
  ],
  [
    'people in no team or in these',
    { estrutura: 'a,SEM_VINCULO,b' },
    { status: 'TODOS', estrutura: 'SEM_VINCULO', equipe_ids: 'a,b' },
  ],
])('asks the server for %s', (_case, chosen: Record<string, string>, params) => {
  expect(toUserListParams({ busca: 'ana', ...chosen })).toEqual({
    busca: 'ana',
    includeInactive: 'true',
    ...params,
  });
});

it('names a team with those above it, also where the tree is incomplete or runs in a circle', () => {
  const node = (id: string, above: string | null, aboveName: string | null = null): OperationalLink => ({
    id,
    nome: id.toUpperCase(),
    equipe_pai_id: above,
    equipe_pai_nome: aboveName,
  });
  const tree = [node('a', null), node('b', 'a'), node('c', 'b'), node('x', 'y'), node('y', 'x')];
  expect(teamPath(tree, node('c', 'b'))).toBe('A > B > C');
  expect(teamPath([], node('c', 'b', 'B'))).toBe('B > C');
  expect(teamPath([], node('a', null))).toBe('A');
  expect(teamPath(tree, node('x', 'y'))).toBe('Y > X');
});
