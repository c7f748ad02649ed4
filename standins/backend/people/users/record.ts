/*
 * Turns a member, an account with its link to one Portal, into the user record for the client. The
 * link's team ids are resolved to names on the way. Of the password, the record says only whether
 * one is set.
 */
import type { OperationalLink, PortalUser } from '../../../../src/client/records/people/user';
import type { BackendData, Portal } from '../../data/backendData';
import type { PortalLink } from '../../data/people';
import { blockDetails } from '../accounts';
import { identificationCodeOf, type Member } from '../members';

export function userRecord(data: BackendData, portal: Portal, { account, link }: Member): PortalUser {
  // The total is taken from the resolved teams, so it agrees with the list beside it.
  const teams = teamsOf(portal, link);
  return {
    id: account.id,
    nome: account.nome,
    email: account.email,
    telefone: account.telefone ?? '',
    ...identificationCodeOf(link),
    portal_ativo: link.ativo,
    global_ativo: !account.bloqueio,
    ...blockDetails(data, account),
    senha_configurada: account.senha !== null,
    vinculos_operacionais_resumo: teams,
    vinculos_operacionais_total: teams.length,
  };
}

export const teamsOf = ({ equipes }: Portal, link: PortalLink): OperationalLink[] =>
  link.equipes.flatMap(({ equipe_id }) => {
    const team = equipes.get(equipe_id);
    // An id without a stored team is dropped by returning an empty list to `flatMap`.
    if (!team) return [];
    const { id, nome, equipe_pai_id } = team;
    return [{ id, nome, equipe_pai_id, equipe_pai_nome: equipes.get(equipe_pai_id ?? '')?.nome ?? null }];
  });
