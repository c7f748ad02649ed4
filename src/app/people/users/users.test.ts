/*
 * Tests two pure functions behind the user list, without rendering or requests: the conversion of
 * filters to request parameters and the path of a team.
 */
import { expect, it } from 'vitest';
import type { OperationalLink } from '../../../client/records/people/user';
import { teamPath } from '../shared/teamPath';
import { toUserListParams } from './list/userFilters';

it.each([
  ['the status “active”', { status: 'ATIVO' }, { status: 'ATIVO', estrutura: 'TODOS' }],
  ['nothing if no filter is set', {}, { status: 'TODOS', estrutura: 'TODOS' }],
  [
    'nothing if both opposites are selected',
    { status: 'ATIVO,INATIVO', estrutura: 'SEM_VINCULO,COM_VINCULO' },
    { status: 'TODOS', estrutura: 'TODOS' },
  ],
  [
    'any team, even if certain teams are selected, too',
    { estrutura: 'a,COM_VINCULO' },
    { status: 'TODOS', estrutura: 'COM_VINCULO' },
  ],
  [
    'no team or certain teams',
    { estrutura: 'a,SEM_VINCULO,b' },
    { status: 'TODOS', estrutura: 'SEM_VINCULO', equipe_ids: 'a,b' },
  ],
])('filters the user list on the server by %s', (_case, chosen: Record<string, string>, params) => {
  // `busca` stands for the filters that must pass through unchanged. An `equipe_ids` sent without
  // need fails the case too, as `toEqual` rejects additional values.
  expect(toUserListParams({ busca: 'ana', ...chosen })).toEqual({
    busca: 'ana',
    includeInactive: 'true',
    ...params,
  });
});

it('shows the path from the top team to a user’s team, even if a parent team is missing', () => {
  // Names are the ids in capitals, so a path built from ids would fail.
  const node = (id: string, above: string | null, aboveName: string | null = null): OperationalLink => ({
    id,
    nome: id.toUpperCase(),
    equipe_pai_id: above,
    equipe_pai_nome: aboveName,
  });
  // The last two teams name each other as parent, so the path must end instead of going round
  // forever.
  const tree = [node('a', null), node('b', 'a'), node('c', 'b'), node('x', 'y'), node('y', 'x')];
  expect(teamPath(tree, node('c', 'b'))).toBe('A > B > C');
  // Without the parent's record, its name comes from the child and the path starts there.
  expect(teamPath([], node('c', 'b', 'B'))).toBe('B > C');
  expect(teamPath([], node('a', null))).toBe('A');
  expect(teamPath(tree, node('x', 'y'))).toBe('Y > X');
});
