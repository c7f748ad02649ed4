/** Which targets a user may see, and whom that user may make responsible for them. */
import { type Caller, findPortalLink, hasPermission, isPortalAdmin, mayEnterPortal } from '../access';
import type { BackendData, Portal } from '../data/backendData';
import type { Account } from '../data/people';
import { currentResponsibleLinks, type Target } from '../data/targets';
import { listSubordinateIds } from '../executions/hierarchy';
import { notFound } from '../http/failures';

export interface TargetAccess {
  maySee(target: Target): boolean;
  mayLink(userId: string): boolean;
  /** Whether the user also sees targets for which nobody is responsible. */
  withoutResponsibles: boolean;
}

export function targetAccessOf(data: BackendData, caller: Caller): TargetAccess {
  const { account, portal } = caller;
  const belongsHere = (userId: string) => canBeResponsible(data.accounts.get(userId), portal);
  const isOutsideTree = !findPortalLink(account, portal)?.equipes.length;
  if (hasPermission('LOCAIS_GERENCIAR')(caller) || isPortalAdmin(account, portal) || isOutsideTree) {
    return { maySee: () => true, mayLink: belongsHere, withoutResponsibles: true };
  }
  const people = listSubordinateIds(data, portal, account).add(account.id);
  const withoutResponsibles = hasPermission('ALVOS_VISUALIZAR_SEM_RESPONSAVEL')(caller);
  return {
    maySee: (target) => {
      const links = currentResponsibleLinks(target);
      return (
        target.registrado_por_usuario_id === account.id ||
        links.some(({ usuario_id }) => people.has(usuario_id)) ||
        (withoutResponsibles && links.length === 0)
      );
    },
    mayLink: (userId) => people.has(userId) && belongsHere(userId),
    withoutResponsibles,
  };
}

/** Whether an account can be responsible for targets of the Portal. Users with a global role can't. */
const canBeResponsible = (account: Account | undefined, portal: Portal): boolean =>
  account !== undefined && account.papeis_globais.length === 0 && mayEnterPortal(account, portal);

export const listVisibleTargets = (data: BackendData, caller: Caller): Target[] =>
  [...caller.portal.alvos.values()].filter(targetAccessOf(data, caller).maySee);

/** Throws "not found" also for targets that the caller may not see. */
export function findTarget(data: BackendData, caller: Caller, id: string): Target {
  const target = caller.portal.alvos.get(id);
  if (!target || !targetAccessOf(data, caller).maySee(target)) throw notFound();
  return target;
}
