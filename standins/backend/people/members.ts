/** Members of a Portal: all accounts with a link to it, also inactive and blocked ones. */
import { findPortalLink, isPortalAdmin } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import type { Account, PortalLink } from '../data/people';
import { conflict, notFound } from '../http/failures';

export interface Member {
  account: Account;
  link: PortalLink;
}

export const membersOf = ({ accounts }: BackendData, portal: Portal): Member[] =>
  [...accounts.values()].flatMap((account) => {
    const link = findPortalLink(account, portal);
    return link ? [{ account, link }] : [];
  });

export function findMember({ accounts }: BackendData, portal: Portal, id: string): Member {
  const account = accounts.get(id);
  const link = account && findPortalLink(account, portal);
  if (!account || !link) throw notFound();
  return { account, link };
}

export const isActiveMember = ({ account, link }: Member) => link.ativo && !account.bloqueio;

export const identificationCodeOf = ({ codigo_identificacao }: PortalLink) => ({
  codigo_identificacao_local: codigo_identificacao ?? '',
});

/**
 * Whether nobody would remain who can grant permissions in the Portal. Support users don't count, as they come and go.
 */
export function losesLastAdministrator(data: BackendData, portal: Portal, leaving: Account[]): boolean {
  const administrators = membersOf(data, portal).filter(
    (member) =>
      isActiveMember(member) &&
      isPortalAdmin(member.account, portal) &&
      !member.account.papeis_globais.includes('SUPORTE'),
  );
  return administrators.length > 0 && administrators.every(({ account }) => leaving.includes(account));
}

export function assertAdministratorRemains(data: BackendData, portal: Portal, leaving: Account[]): void {
  if (losesLastAdministrator(data, portal, leaving)) {
    throw conflict(`O Portal ${portal.nome} ficaria sem Administrador.`, 'LAST_PORTAL_ADMIN');
  }
}
