/*
 * Checks the labels, order and indentation of the parent menu on a small tree, for a new team, a
 * top-level one and a subteam.
 */
import { expect, it } from 'vitest';
import type { TeamRecord } from '../../../client/records/people/team';
import { parentTeamOptions } from './teamOptions';

const team = (id: string, equipe_pai_id: string | null, ativo = true) =>
  ({ id, nome: id, equipe_pai_id, ativo }) as TeamRecord;
/**
 * Vendas is inactive, so it is never offered, and its active child Balcão appears without
 * indentation as if it were at the top.
 */
const teams = [
  team('Operações', null),
  team('Sul', 'Operações'),
  team('Loja 1', 'Sul'),
  team('Vendas', null, false),
  team('Balcão', 'Vendas'),
];

it.each([
  ['a new team', null, ['Sem nó pai', 'Balcão', 'Operações', '— Sul', '—— Loja 1']],
  ['a top-level team, without its own subteams', 'Operações', ['Sem nó pai', 'Balcão']],
  ['a subteam, which can’t move to the top', 'Sul', ['Balcão', 'Operações']],
])('the menu for choosing the parent team of %s offers $2', (_who, id, labels) => {
  const edited = teams.find((candidate) => candidate.id === id) ?? null;
  expect(parentTeamOptions(teams, edited).map(({ label }) => label)).toEqual(labels);
});
