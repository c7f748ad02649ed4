/*
 * Checks the order and levels of the flattened team tree, including missing parents and loops.
 */
import { expect, it } from 'vitest';
import type { TeamRecord } from '../../../client/records/people/team';
import { listTeamsInTreeOrder } from './teamTree';

it('lists teams below their parent team, and those whose parent was deleted at the top', () => {
  const team = (id: string, equipe_pai_id: string | null) => ({ id, nome: id, equipe_pai_id }) as TeamRecord;
  const teams = [team('Sul', null), team('Loja 10', 'Sul'), team('Loja 2', 'Sul'), team('Norte', 'apagada')];
  // Teams x and y are each other's parent, so no top-level team leads to them and they are left
  // out. Team z is its own parent and moves to the top.
  const looping = [team('x', 'y'), team('y', 'x'), team('z', 'z')];
  expect(
    listTeamsInTreeOrder([...teams, ...looping]).map(({ team: { id }, level }) => `${level} ${id}`),
  ).toEqual(['0 Norte', '0 Sul', '1 Loja 2', '1 Loja 10', '0 z']);
});
