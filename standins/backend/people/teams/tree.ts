/** The tree of a Portal's teams. Removed teams stay stored, but appear in no list. */
import type { TeamRecord } from '../../../../src/client/records/people/team';
import type { BackendData, Portal } from '../../data/backendData';
import type { TeamNode } from '../../data/people';
import { conflict, notFound, refusedValue } from '../../http/failures';
import { sortedByName } from '../../http/lists';
import { membersOf } from '../members';

/** Returns every team before the teams below it. */
export function listTeamsInTreeOrder({ equipes }: Portal): TeamNode[] {
  // One sort before the walk is enough: filtering by parent keeps the order, so siblings come out
  // sorted at every level.
  const teams = sortedByName([...equipes.values()].filter(({ excluida }) => !excluida));
  // Puts each team directly before its own subtree. With A and B at the top and C below A, the
  // result is A, C, B. A team whose parent is not in the list is never reached, and so is left out
  // with all that is below it.
  const branchesOf = (parentId: string | null): TeamNode[] =>
    teams
      .filter(({ equipe_pai_id }) => equipe_pai_id === parentId)
      .flatMap((team) => [team, ...branchesOf(team.id)]);
  return branchesOf(null);
}

export function teamRecords(data: BackendData, portal: Portal): TeamRecord[] {
  const people = new Map<string, number>();
  for (const { link } of membersOf(data, portal)) {
    // Counts direct links only: people in a team below are not added to the teams above it, and a
    // person linked to two teams counts once in each.
    for (const { equipe_id } of link.equipes) people.set(equipe_id, (people.get(equipe_id) ?? 0) + 1);
  }
  return listTeamsInTreeOrder(portal).map(({ excluida: _, ...team }) => ({
    ...team,
    usuarios_vinculados_count: people.get(team.id) ?? 0,
  }));
}

export function findTeam({ equipes }: Portal, id: string): TeamNode {
  const team = equipes.get(id);
  // A removed team is still in the map, so the flag must be tested as well; to the caller it looks
  // the same as an unknown id.
  if (!team || team.excluida) throw notFound();
  return team;
}

/** Also refuses a parent below the team itself, as the tree would get a cycle. */
export function assertValidParent(portal: Portal, parentId: string | null, teamId?: string): void {
  if (parentId === null) return;
  // For an unknown id the left side is undefined, which also differs from false, so one test
  // refuses both missing and removed parents.
  if (portal.equipes.get(parentId)?.excluida !== false) {
    throw refusedValue('O nó pai não existe mais.', 'equipe_pai_id');
  }
  // Walks from the new parent up to the top. If C is below B and B is below A, moving A below C
  // visits C, B and A, and is refused at A. A new team has no id yet, so nothing matches.
  for (let id: string | null = parentId; id !== null; id = portal.equipes.get(id)?.equipe_pai_id ?? null) {
    if (id === teamId) throw refusedValue('Um nó não pode ficar abaixo de si mesmo.', 'equipe_pai_id');
  }
}

export function removeTeam(data: BackendData, portal: Portal, team: TeamNode): void {
  // Looks only at listed teams, so children that were removed earlier do not block this one.
  if (listTeamsInTreeOrder(portal).some(({ equipe_pai_id }) => equipe_pai_id === team.id)) {
    throw conflict('Remova ou mova os subnós antes de excluir este nó.');
  }
  if (
    membersOf(data, portal).some(({ link }) => link.equipes.some(({ equipe_id }) => equipe_id === team.id))
  ) {
    throw conflict('Remova ou mova os usuários antes de excluir este nó.');
  }
  team.excluida = true;
}
