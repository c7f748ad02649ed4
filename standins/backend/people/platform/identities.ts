/** Accounts for the administration of the platform, with their links to all Portals. */
import type {
  GlobalIdentity,
  GlobalIdentityDetail,
  GrantBlockers,
  IdentityPortal,
  PendingResponsibility,
} from '../../../../src/client/records/people/globalIdentity';
import { findPortalLink } from '../../access';
import type { BackendData, Portal } from '../../data/backendData';
import type { Account, PortalLink } from '../../data/people';
import { sortedByName } from '../../http/lists';
import { blockDetails } from '../accounts';
import { activeTargetsOf, findOpenWork } from '../openWork';

/** Includes the link to `portal`, if the list is filtered by one. */
export function identityRecord(data: BackendData, account: Account, portal?: Portal): GlobalIdentity {
  // Without `portal`, or if the account has no link to it, `vinculo_portal` is null.
  const link = portal && findPortalLink(account, portal);
  return {
    id: account.id,
    nome: account.nome,
    email: account.email,
    ativo: !account.bloqueio,
    papeis_globais: account.papeis_globais,
    portais_vinculados: account.vinculos.length,
    portais_ativos: account.vinculos.filter(({ ativo }) => ativo).length,
    bloqueio_motivo: blockDetails(data, account).bloqueio_motivo,
    ultimo_login_em: account.ultimo_login_em,
    created_at: account.created_at,
    updated_at: account.updated_at,
    vinculo_portal: link
      ? {
          codigo_identificacao: link.codigo_identificacao,
          ativo: link.ativo,
          origem: link.origem,
          perfis: profilesOf(portal, link).map(({ id, nome, ativo }) => ({ id, nome, ativo })),
        }
      : null,
  };
}

/**
 * An id without a profile in this Portal becomes an empty array, which flatMap drops.
 */
const profilesOf = ({ perfis }: Portal, { perfil_ids }: PortalLink) =>
  sortedByName(perfil_ids.flatMap((id) => perfis.get(id) ?? []));

/**
 * Position carries meaning here: the first link marks the main Portal and the first team of a link
 * the main team, so reordering either list changes `principal`. A team that the Portal doesn't
 * have stays in the list with an empty name, whereas such a profile is dropped.
 */
export const identityDetail = (data: BackendData, account: Account): GlobalIdentityDetail => ({
  ...identityRecord(data, account),
  telefone: account.telefone,
  ...blockDetails(data, account),
  portais: linkedPortals(data, account).map(
    ({ portal, link }): IdentityPortal => ({
      usuario_empresa_id: link.id,
      empresa_id: portal.id,
      portal_nome: portal.nome,
      cnpj: portal.cnpj,
      vinculo_ativo: link.ativo,
      principal: link === account.vinculos[0],
      portal_ativo: portal.ativo,
      origem: link.origem,
      created_at: link.created_at,
      updated_at: link.updated_at,
      perfis: profilesOf(portal, link).map(({ id, nome }) => ({ id, nome })),
      equipes: link.equipes.map(({ equipe_id: id, lider }, index) => ({
        id,
        nome: portal.equipes.get(id)?.nome ?? '',
        principal: index === 0,
        lider,
      })),
    }),
  ),
});

/** The account's main Portal comes first. */
export const linkedPortals = ({ portals }: BackendData, { vinculos }: Account) =>
  vinculos.flatMap((link) => {
    // Links to a Portal that isn't in the data are left out, so this list can be shorter than
    // `portais_vinculados`, which counts all links. Inactive Portals and links stay in.
    const portal = portals.get(link.empresa_id);
    return portal ? [{ portal, link }] : [];
  });

/** How many active targets others must take over in each Portal before the account can be unblocked. */
export const pendingTargetsByPortal = (data: BackendData, account: Account): PendingResponsibility[] =>
  linkedPortals(data, account)
    .map(({ portal }) => ({
      empresa_id: portal.id,
      empresa_nome: portal.nome,
      vinculos: activeTargetsOf(portal, account).length,
    }))
    .filter(({ vinculos }) => vinculos > 0);

/**
 * Limits only the items listed for each category; the totals count all of them.
 */
const SHOWN_ITEMS = 5;

/**
 * Work that keeps an account from becoming platform owner: owners do no work in Portals, so others must take it over
 * first.
 */
export function findOwnerRoleBlockers(data: BackendData, account: Account): GrantBlockers | null {
  // Makes one entry for each linked Portal, including inactive ones, so work left in a deactivated
  // Portal also prevents the grant.
  const work = linkedPortals(data, account).map(({ portal, link }) => ({
    empresa_nome: portal.nome,
    ...findOpenWork(portal, { account, link }),
  }));
  // Derived from the value, so the callbacks below follow the lists that findOpenWork returns.
  type Work = (typeof work)[number];
  // Merges one kind of work from all Portals into a category. `itemsOf` picks the items from the
  // work in one Portal, and each item then gets that Portal's name, as the merged list no longer
  // shows where it came from.
  const category = (
    codigo: string,
    label: string,
    orientacao: string,
    itemsOf: (work: Work) => { rotulo: string; descricao: string }[],
  ) => {
    const itens = work.flatMap((own) =>
      itemsOf(own).map((item) => ({ ...item, empresa_nome: own.empresa_nome })),
    );
    // Counted before the cut: 4 teams in one Portal and 3 in the next give a `total` of 7, while
    // `itens` has the 4 and the first of the 3.
    return { codigo, label, orientacao, total: itens.length, itens: itens.slice(0, SHOWN_ITEMS) };
  };
  // Also fits reviews, as findOpenWork returns these as the executions under review.
  const executionItem = ({ record }: Work['executions'][number]) => ({
    rotulo: `Nº ${record.numero_execucao}`,
    descricao: `${record.formulario_nome}, ${record.alvo_nome}`,
  });
  // Categories count separately: an execution that the user filled in and also has to review
  // appears under both EXECUCOES and REVISOES, and adds two to the sum.
  const categorias = [
    category(
      'ESTRUTURA',
      'Estrutura operacional',
      'Desvincule o usuário dos nós em cada Portal.',
      ({ teams }) => teams.map(({ nome }) => ({ rotulo: nome, descricao: '' })),
    ),
    category(
      'ALVOS',
      'Responsabilidade por alvos',
      'Indique outro responsável em cada Portal.',
      ({ targets }) =>
        targets.map(({ nome, codigo_externo }) => ({ rotulo: nome, descricao: codigo_externo })),
    ),
    category(
      'EXECUCOES',
      'Execuções em aberto',
      'Finalize, cancele ou passe as execuções a outra pessoa.',
      ({ executions, inReview }) => [...executions, ...inReview].map(executionItem),
    ),
    category(
      'REVISOES',
      'Revisões pendentes',
      'Decida as revisões ou indique outro revisor.',
      ({ reviews }) => reviews.map(executionItem),
    ),
  ].filter(({ total }) => total > 0);
  // Null is what lets grantGlobalRole continue; an object, even with no categories, would count as
  // a refusal.
  if (categorias.length === 0) return null;
  // Adds the full totals, not the listed items: 7 teams and 2 targets give 9.
  return { total_bloqueadores: categorias.reduce((sum, { total }) => sum + total, 0), categorias };
}
