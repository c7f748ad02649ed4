/** Names of teams, and options for fields in which a team is selected. */
import type { TeamRecord } from '../../../client/records/people/team';
import type { FieldOption } from '../../core/widgets/forms/described/formFields';
import { teamPath } from '../shared/person';
import { inTreeOrder, withAllBelow } from '../shared/teamTree';

export const teamName = ({ nome }: TeamRecord) => nome || 'Nó sem nome';

/** For example "Operações > Regional Sul". */
export const placeText = (teams: TeamRecord[], team: TeamRecord) =>
  teamPath(teams, { ...team, equipe_pai_nome: null }) || teamName(team);

/** Options for the active teams, indented and below their parents, as several may have the same name. */
export function offeredTeams(teams: TeamRecord[], isOffered: (id: string) => boolean): FieldOption[] {
  return inTreeOrder(teams.filter(({ ativo }) => ativo))
    .filter(({ team }) => isOffered(team.id))
    .map(({ team, level }) => ({
      value: team.id,
      label: level > 0 ? `${'—'.repeat(level)} ${teamName(team)}` : teamName(team),
    }));
}

const AT_THE_TOP: FieldOption = { value: '', label: 'Sem nó pai' };

/** Options for a team's parent, without itself and its descendants. Subteams can't move to the top level. */
export function offeredParents(teams: TeamRecord[], edited: TeamRecord | null): FieldOption[] {
  const own = new Set(
    withAllBelow(inTreeOrder(teams).filter(({ team }) => team.id === edited?.id)).map(({ team }) => team.id),
  );
  const offered = offeredTeams(teams, (id) => !own.has(id));
  return edited?.equipe_pai_id ? offered : [AT_THE_TOP, ...offered];
}
