/** Finds a user's superiors and subordinates in the team hierarchy of a Portal. */
import { findPortalLink } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import type { Account } from '../data/people';

const teamsOf = (account: Account, portal: Portal) => findPortalLink(account, portal)?.equipes ?? [];

/** Members of the teams that the user leads, and of all teams below. */
export function listSubordinateIds(data: BackendData, portal: Portal, leader: Account): Set<string> {
  const teams = new Set(
    teamsOf(leader, portal)
      .filter(({ lider }) => lider)
      .map(({ equipe_id }) => equipe_id),
  );
  const ids = new Set<string>();
  if (teams.size === 0) return ids;
  for (let before = 0; before !== teams.size; ) {
    before = teams.size;
    for (const team of portal.equipes.values()) if (teams.has(team.equipe_pai_id ?? '')) teams.add(team.id);
  }
  for (const account of data.accounts.values()) {
    if (account !== leader && teamsOf(account, portal).some(({ equipe_id }) => teams.has(equipe_id))) {
      ids.add(account.id);
    }
  }
  return ids;
}

/** Leaders of the user's own team, then of the teams above it, the nearest first. */
export function listSuperiors(data: BackendData, portal: Portal, account: Account): Account[] {
  const superiors: Account[] = [];
  let team = portal.equipes.get(teamsOf(account, portal)[0]?.equipe_id ?? '');
  while (team) {
    const { id } = team;
    const leads = (other: Account) =>
      teamsOf(other, portal).some(({ equipe_id, lider }) => lider && equipe_id === id);
    superiors.push(...[...data.accounts.values()].filter((other) => other !== account && leads(other)));
    team = portal.equipes.get(team.equipe_pai_id ?? '');
  }
  return superiors;
}
