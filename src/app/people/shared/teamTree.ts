/** The teams of a Portal as the tree in which its people stand. */
import type { TeamRecord } from '../../../client/records/people/team';
import { ROUTINE_TEXT_COLLATOR } from '../../../text/collation';
import { groupBy } from '../../../text/data/groupBy';

export interface TeamBranch {
  team: TeamRecord;
  /** 0 for those at the top. */
  level: number;
  below: TeamBranch[];
}

export function teamTree(teams: readonly TeamRecord[]): TeamBranch[] {
  const ids = new Set(teams.map(({ id }) => id));
  const below = groupBy(
    teams.toSorted((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome)),
    // whoever has lost the team above stands at the top
    ({ id, equipe_pai_id: parentId }) => (parentId && parentId !== id && ids.has(parentId) ? parentId : null),
  );
  const branches = (parentId: string | null, level: number): TeamBranch[] =>
    (below.get(parentId) ?? []).map((team) => ({ team, level, below: branches(team.id, level + 1) }));
  return branches(null, 0);
}

/** Each team, followed by those below it. */
export const inTreeOrder = (teams: readonly TeamRecord[]) => withAllBelow(teamTree(teams));

export const withAllBelow = (branches: TeamBranch[]): TeamBranch[] =>
  branches.flatMap((branch) => [branch, ...withAllBelow(branch.below)]);
