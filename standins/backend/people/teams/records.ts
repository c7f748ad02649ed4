/*
 * Builds two lists of people for a Portal's teams: the members of one team, and a filtered, paged
 * list of people who may be put in a team. Both start from the Portal's members and share the same
 * personal fields. For candidates, each member first becomes a flat record and is filtered
 * afterwards, because the filters test derived values such as the name of the current team. The
 * stored data is only read.
 */
import type { TeamCandidate, TeamMember } from '../../../../src/client/records/people/team';
import type { BackendData, Portal } from '../../data/backendData';
import { readPositiveInteger, searchFilter, sortedByName } from '../../http/lists';
import { sessionUser } from '../../sessions';
import { identificationCodeOf, isActiveMember, type Member, membersOf } from '../members';
import { activeTargetsOf } from '../openWork';
import { isInTeam } from './membership';

const personFields = (portal: Portal, { account, link }: Member) => ({
  id: account.id,
  nome: account.nome,
  email: account.email,
  perfil: sessionUser(account, portal).perfil,
  ...identificationCodeOf(link),
});

export function teamMembers(data: BackendData, portal: Portal, teamId: string): TeamMember[] {
  const members = membersOf(data, portal).filter((member) => isInTeam(member, teamId));
  return sortedByName(
    members.map((member) => {
      // The count feeds two fields: the number itself, and a flag that is true from the first
      // active target on.
      const targets = activeTargetsOf(portal, member.account).length;
      return {
        ...personFields(portal, member),
        ativo: member.link.ativo,
        desvinculacao_bloqueada_por_alvos: targets > 0,
        alvos_ativos_responsavel_count: targets,
      };
    }),
  );
}

/**
 * A query without `situacao` finds no test here and falls back to one that accepts everybody.
 * INATIVOS looks only at the Portal link and BLOQUEADOS only at the account, so a blocked person
 * with an inactive link matches both.
 */
const SITUATIONS: Partial<Record<string, (candidate: TeamCandidate) => boolean>> = {
  ATIVOS: ({ usuario_ativo, portal_ativo }) => usuario_ativo && portal_ativo,
  INATIVOS: ({ portal_ativo }) => !portal_ativo,
  BLOQUEADOS: ({ usuario_ativo }) => !usuario_ativo,
};

const MEMBERSHIPS: Partial<Record<string, (candidate: TeamCandidate) => boolean>> = {
  DISPONIVEIS: ({ disponivel_para_vinculo }) => disponivel_para_vinculo,
  ASSOCIADOS: ({ vinculos_operacionais_total }) => vinculos_operacionais_total > 0,
};

export function teamCandidates(data: BackendData, portal: Portal, query: Partial<Record<string, string>>) {
  const everybody = () => true;
  const tests = [
    SITUATIONS[query.situacao ?? ''] ?? everybody,
    MEMBERSHIPS[query.vinculo ?? ''] ?? everybody,
    searchFilter<TeamCandidate>(
      query.busca,
      ({ codigo_identificacao_local, nome, email, estrutura_atual_nome }) => [
        ...[codigo_identificacao_local, nome, email, estrutura_atual_nome],
      ],
    ),
  ];
  const members = membersOf(data, portal);
  // Built from all members before any filter runs, so that a candidate's leader is named even if
  // the leader is filtered out. If a team has two leaders, the later one in member order wins, as
  // a Map keeps the last value of a key.
  const leaders = new Map(
    members.flatMap(({ account, link }) =>
      link.equipes.filter(({ lider }) => lider).map(({ equipe_id }) => [equipe_id, account.nome] as const),
    ),
  );
  const candidates = members
    .map((member) => toTeamCandidate(portal, member, leaders))
    .filter((candidate) => tests.every((test) => test(candidate)));
  // Paging comes after filtering, so the totals count matches and not members. Page 2 with a limit
  // of 20 takes items 20 to 39; a page past the end is empty.
  const page = readPositiveInteger(query.page ?? '1', 'page');
  const limit = readPositiveInteger(query.limit ?? '20', 'limit');
  return {
    data: sortedByName(candidates).slice((page - 1) * limit, page * limit),
    total: candidates.length,
    total_pages: Math.ceil(candidates.length / limit),
    page,
  };
}

/** `leaders` has the name of each team's leader, by team id. */
function toTeamCandidate(portal: Portal, member: Member, leaders: Map<string, string>): TeamCandidate {
  const { account, link } = member;
  // Only the first team link decides the current team and its leader, even if the person has
  // several. The total still counts them all.
  const team = portal.equipes.get(link.equipes[0]?.equipe_id ?? '');
  const leader = team && leaders.get(team.id);
  return {
    ...personFields(portal, member),
    usuario_ativo: !account.bloqueio,
    portal_ativo: link.ativo,
    ativo: link.ativo,
    vinculos_operacionais_total: link.equipes.length,
    disponivel_para_vinculo: isActiveMember(member) && !team,
    situacao_label: '',
    estrutura_atual_nome: team?.nome ?? '',
    superior_atual_label: leader ?? '',
  };
}
