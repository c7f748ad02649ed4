/** Builds the target record for clients, with the names of its classifications and responsible users. */
import type {
  ResponsibleRole,
  TargetClassification,
  TargetRecord,
  TargetResponsibleLink,
} from '../../../src/client/records/target';
import { findPortalLink } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import type { Account } from '../data/people';
import type { Target } from '../data/targets';

/**
 * The code comes from the account's link to this portal. The label joins both, such as "123 -
 * Ana", and is the name alone if there is no code.
 */
export function personRecord(portal: Portal, account: Account) {
  const codigo_identificacao = findPortalLink(account, portal)?.codigo_identificacao ?? null;
  return {
    nome: account.nome,
    codigo_identificacao,
    identificacao_label: codigo_identificacao ? `${codigo_identificacao} - ${account.nome}` : account.nome,
  };
}

export function targetRecord(data: BackendData, portal: Portal, target: Target): TargetRecord {
  // Takes out the creator's id, the files and the history, so that the spread of `own` below
  // doesn't send them to clients.
  const { registrado_por_usuario_id: _, anexos: _files, eventos: _events, ...own } = target;
  // includes former responsible users, whom clients must tell from the current ones by `vigente_ate`
  const responsaveis = target.responsaveis.flatMap((link): TargetResponsibleLink[] => {
    // Links to accounts that don't exist are left out, as they would have no name to show.
    const account = data.accounts.get(link.usuario_id);
    return account ? [{ ...link, ...personRecord(portal, account) }] : [];
  });
  // Several users may have the support role at once, so the single `responsavel_apoio_` members
  // show the first current one in the order of the links.
  const first = (role: ResponsibleRole) =>
    responsaveis.find(({ papel, vigente_ate }) => papel === role && vigente_ate === null);
  const [principal, support] = [first('PRINCIPAL'), first('APOIO')];
  const leader = data.accounts.get(principal?.usuario_id ?? '');
  // The target has no team of its own here: it gets the first team of its main responsible user in
  // this portal. Without such a user or team, both team members are null.
  const team = portal.equipes.get((leader && findPortalLink(leader, portal)?.equipes[0]?.equipe_id) ?? '');
  return {
    ...own,
    classificacoes: classificationsOf(portal, target),
    responsaveis,
    responsavel_usuario_id: principal?.usuario_id ?? null,
    responsavel_nome: principal?.nome ?? null,
    responsavel_codigo_identificacao: principal?.codigo_identificacao ?? null,
    responsavel_apoio_usuario_id: support?.usuario_id ?? null,
    responsavel_apoio_nome: support?.nome ?? null,
    responsavel_apoio_codigo_identificacao: support?.codigo_identificacao ?? null,
    equipe_id: team?.id ?? null,
    equipe_nome: team?.nome ?? null,
  };
}

export const classificationsOf = (portal: Portal, target: Target): TargetClassification[] =>
  target.classificacao_ids.flatMap((id) => {
    // Ids without a classification are skipped. Inactive classifications are still returned, as
    // `ativo` isn't checked.
    const found = portal.classificacoes.get(id);
    return found ? [{ id, nome: found.nome, cor: found.cor }] : [];
  });
