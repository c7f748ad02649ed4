/*
 * Grants and removes roles on the whole platform, and blocks and unblocks accounts. Functions that
 * can refuse do so before they change the account, so a failure leaves it as it was. Removing a
 * role and blocking end with endForbiddenSessions, which must follow the change to take the new
 * state into account.
 */
import type { GlobalRole } from '../../../../src/client/records/account';
import type { Account } from '../../data/people';
import { conflict, Failure } from '../../http/failures';
import { revokeOneTimeTokensOf } from '../../oneTimeTokens';
import type { Service } from '../../service';
import { endForbiddenSessions } from '../../sessions';
import { assertAdministratorRemains } from '../members';
import { findOwnerRoleBlockers, linkedPortals, pendingTargetsByPortal } from './identities';

/** The roles on the whole platform, the more powerful one first. */
export const GLOBAL_ROLES: readonly GlobalRole[] = ['PROPRIETARIO', 'SUPORTE'];

export function grantGlobalRole(service: Service, account: Account, role: GlobalRole): void {
  const { data, clock } = service;
  // Granting a role again does nothing: `updated_at` stays, and no password links are revoked.
  if (account.papeis_globais.includes(role)) return;
  const blockers = role === 'PROPRIETARIO' ? findOwnerRoleBlockers(data, account) : null;
  if (blockers) {
    throw new Failure(
      409,
      'GLOBAL_ROLE_OPERATIONAL_LINKS_EXIST',
      'Este usuário ainda tem vínculos ou responsabilidades operacionais.',
      blockers,
    );
  }
  const roles = [...account.papeis_globais, role];
  // Filtering GLOBAL_ROLES keeps its order, however the roles were granted: SUPORTE followed by
  // PROPRIETARIO is stored as PROPRIETARIO, SUPORTE.
  account.papeis_globais = GLOBAL_ROLES.filter((held) => roles.includes(held));
  // revokes password links that a Portal has created, as they must not give access to the platform
  revokeOneTimeTokensOf(service, account.id, 'DEFINIR_SENHA');
  account.updated_at = clock.timestamp();
}

export function removeGlobalRole(service: Service, account: Account, role: GlobalRole): void {
  account.papeis_globais = account.papeis_globais.filter((held) => held !== role);
  account.updated_at = service.clock.timestamp();
  endForbiddenSessions(service);
}

/** Keeps the account's links, teams and profiles. Returns how many sessions were ended. */
export function block(service: Service, account: Account, motivo: string, blocker: Account): number {
  const { data, clock } = service;
  // Must run before the block is set. A blocked account no longer counts as an administrator, so
  // the check would find none to lose and let the block pass. Inactive Portals are left out.
  for (const { portal } of linkedPortals(data, account)) {
    if (portal.ativo) assertAdministratorRemains(data, portal, [account]);
  }
  const now = clock.timestamp();
  account.bloqueio = { motivo, em: now, por_usuario_id: blocker.id };
  account.updated_at = now;
  return endForbiddenSessions(service);
}

export function unblock({ data, clock }: Service, account: Account): void {
  // Blocking leaves the account responsible for its targets, so active ones may remain and must be
  // reassigned first. An account that isn't blocked skips this check.
  if (account.bloqueio && pendingTargetsByPortal(data, account).length > 0) {
    throw conflict('Regularize as responsabilidades deste usuário em cada Portal antes do desbloqueio.');
  }
  account.bloqueio = null;
  account.updated_at = clock.timestamp();
}
