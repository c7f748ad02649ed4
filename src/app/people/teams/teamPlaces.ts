/** Where teams stand, and where they and their people can go. */
import type { TeamRecord } from '../../../client/records/people/team';
import type { FieldOption } from '../../core/widgets/forms/described/formFields';
import { teamPath } from '../shared/person';
import { inTreeOrder, withAllBelow } from '../shared/teamTree';

export const teamName = ({ nome }: TeamRecord) => nome || 'Nó sem nome';

/** "Operações > Regional Sul" */
export const placeText = (teams: TeamRecord[], team: TeamRecord) =>
  teamPath(teams, { ...team, equipe_pai_nome: null }) || teamName(team);

/** The active teams, each below its own. Names can repeat: the order tells them apart. */
export function offeredTeams(teams: TeamRecord[], isOffered: (id: string) => boolean): FieldOption[] {
  return inTreeOrder(teams.filter(({ ativo }) => ativo))
    .filter(({ team }) => isOffered(team.id))
    .map(({ team, level }) => ({
      value: team.id,
      label: level > 0 ? `${'—'.repeat(level)} ${teamName(team)}` : teamName(team),
    }));
}

const AT_THE_TOP: FieldOption = { value: '', label: 'Sem nó pai' };

/** Never the team itself nor one below it. Whatever has come to stand below another one stays below some. */
export function offeredParents(teams: TeamRecord[], edited: TeamRecord | null): FieldOption[] {
  const own = new Set(
    withAllBelow(inTreeOrder(teams).filter(({ team }) => team.id === edited?.id)).map(({ team }) => team.id),
  );
  const offered = offeredTeams(teams, (id) => !own.has(id));
  return edited?.equipe_pai_id ? offered : [AT_THE_TOP, ...offered];
}
