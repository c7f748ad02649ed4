/** Names of teams, and options for fields in which a team is selected. */
import type { TeamRecord } from '../../../client/records/people/team';
import type { FieldOption } from '../../core/widgets/forms/described/formFields';
import { teamPath } from '../shared/teamPath';
import { flattenTeamTree, listTeamsInTreeOrder } from '../shared/teamTree';

export const teamName = ({ nome }: TeamRecord) => nome || 'Nó sem nome';

/** For example "Operações > Regional Sul". */
export const teamPathText = (teams: TeamRecord[], team: TeamRecord) =>
  teamPath(teams, { ...team, equipe_pai_nome: null }) || teamName(team);

/** Options for the active teams, indented and below their parents, as several may have the same name. */
export function teamOptions(teams: TeamRecord[], isOffered: (id: string) => boolean): FieldOption[] {
  return listTeamsInTreeOrder(teams.filter(({ ativo }) => ativo))
    .filter(({ team }) => isOffered(team.id))
    .map(({ team, level }) => ({
      value: team.id,
      label: level > 0 ? `${'—'.repeat(level)} ${teamName(team)}` : teamName(team),
    }));
}

const NO_PARENT: FieldOption = { value: '', label: 'Sem nó pai' };

/** Options for a team's parent, without itself and its descendants. Subteams can't move to the top level. */
export function parentTeamOptions(teams: TeamRecord[], edited: TeamRecord | null): FieldOption[] {
  const own = new Set(
    flattenTeamTree(listTeamsInTreeOrder(teams).filter(({ team }) => team.id === edited?.id)).map(
      ({ team }) => team.id,
    ),
  );
  const offered = teamOptions(teams, (id) => !own.has(id));
  return edited?.equipe_pai_id ? offered : [NO_PARENT, ...offered];
}
