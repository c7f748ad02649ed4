import type { TeamRecord } from '../../../../client/records/people/team';
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import { groupBy } from '../../../../text/data/groupBy';

export interface TeamInTree {
  team: TeamRecord;
  /** 0 for those at the top. */
  level: number;
}

/** Each team, followed by those below it. */
export function inTreeOrder(teams: readonly TeamRecord[]): TeamInTree[] {
  const ids = new Set(teams.map(({ id }) => id));
  const below = groupBy(
    teams.toSorted((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome)),
    // whoever has lost the team above stands at the top
    ({ equipe_pai_id }) => (equipe_pai_id && ids.has(equipe_pai_id) ? equipe_pai_id : null),
  );
  const branch = (parentId: string | null, level: number): TeamInTree[] =>
    (below.get(parentId) ?? []).flatMap((team) => [{ team, level }, ...branch(team.id, level + 1)]);
  return branch(null, 0);
}
