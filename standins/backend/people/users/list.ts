/*
 * Lists a Portal's users, filtered and then sorted as the query asks. Each member first becomes a
 * full user record, because the filters and the sort texts read fields that exist only there. A
 * user must pass all tests to stay. The status and block filters let everybody through unless the
 * query has one of their two known values.
 */
import type { PortalUser, UserSortKey } from '../../../../src/client/records/people/user';
import type { BackendData, Portal } from '../../data/backendData';
import { searchFilter, sortByQuery } from '../../http/lists';
import { membersOf } from '../members';
import { userRecord } from './record';

type Query = Partial<Record<string, string>>;
type Test = (user: PortalUser) => boolean;

/**
 * The record type demands a text for every sort key. Status columns sort by their labels and not
 * by true and false, so Ativo comes before Inativo.
 */
const SORT_TEXTS: Record<UserSortKey, (user: PortalUser) => string> = {
  codigo_identificacao: (user) => user.codigo_identificacao_local,
  nome: ({ nome }) => nome,
  email: ({ email }) => email,
  telefone: ({ telefone }) => telefone,
  estrutura: teamColumnText,
  ativo: ({ portal_ativo }) => (portal_ativo ? 'Ativo' : 'Inativo'),
  bloqueio: ({ global_ativo }) => (global_ativo ? 'Não bloqueado' : 'Bloqueado'),
};

/** The text that the client shows in this column, so that the list is sorted by it. */
function teamColumnText({ vinculos_operacionais_resumo: links }: PortalUser) {
  // Three teams give "3 vínculos", one team gives its name, and none gives an empty text.
  return links.length > 1 ? `${links.length} vínculos` : (links[0]?.nome ?? '');
}

export function listUsers(data: BackendData, portal: Portal, query: Query): PortalUser[] {
  const tests: Test[] = [
    searchFilter(query.busca, (user) => [user.nome, user.email, user.codigo_identificacao_local]),
    ({ portal_ativo }) =>
      !['ATIVO', 'INATIVO'].includes(query.status ?? '') || portal_ativo === (query.status === 'ATIVO'),
    ({ global_ativo }) =>
      !['BLOQUEADOS', 'NAO_BLOQUEADOS'].includes(query.bloqueio ?? '') ||
      global_ativo === (query.bloqueio === 'NAO_BLOQUEADOS'),
    teamFilter(query),
  ];
  const users = membersOf(data, portal)
    .map((member) => userRecord(data, portal, member))
    .filter((user) => tests.every((test) => test(user)));
  return sortByQuery(users, SORT_TEXTS, query);
}

/** Filters by team. "Without a team" and selected teams are combined with OR, as both are options of one filter. */
function teamFilter({ estrutura, equipe_ids }: Query): Test {
  // Without `equipe_ids` the set is empty, so nobody counts as being in a selected team.
  const teams = new Set(equipe_ids?.split(','));
  return ({ vinculos_operacionais_resumo: links }) => {
    const isInTeam = links.some(({ id }) => teams.has(id));
    if (estrutura === 'SEM_VINCULO') return links.length === 0 || isInTeam;
    // Here the conditions are joined with AND: COM_VINCULO demands at least one team, and selected
    // teams narrow the list further.
    return (estrutura !== 'COM_VINCULO' || links.length > 0) && (equipe_ids === undefined || isInTeam);
  };
}
