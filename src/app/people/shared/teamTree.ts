/** Builds the team hierarchy of a Portal from the flat list. */
import type { TeamRecord } from '../../../client/records/people/team';
import { ROUTINE_TEXT_COLLATOR } from '../../../text/collation';
import { groupBy } from '../../../text/data/groupBy';

export interface TeamTreeNode {
  team: TeamRecord;
  /** 0 for top-level teams. */
  level: number;
  subteams: TeamTreeNode[];
}

export function buildTeamTree(teams: readonly TeamRecord[]): TeamTreeNode[] {
  const ids = new Set(teams.map(({ id }) => id));
  const teamsByParent = groupBy(
    teams.toSorted((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome)),
    // teams whose parent no longer exists move to the top
    ({ id, equipe_pai_id: parentId }) => (parentId && parentId !== id && ids.has(parentId) ? parentId : null),
  );
  const branches = (parentId: string | null, level: number): TeamTreeNode[] =>
    (teamsByParent.get(parentId) ?? []).map((team) => ({
      team,
      level,
      subteams: branches(team.id, level + 1),
    }));
  return branches(null, 0);
}

/** Lists each team, followed by its descendants. */
export const listTeamsInTreeOrder = (teams: readonly TeamRecord[]) => flattenTeamTree(buildTeamTree(teams));

export const flattenTeamTree = (branches: TeamTreeNode[]): TeamTreeNode[] =>
  branches.flatMap((branch) => [branch, ...flattenTeamTree(branch.subteams)]);
