import type { SessionRecord } from '../../../../client/records/account';
import type { PermissionCode } from '../../../../client/session/permissionLists';
import {
  grantsPermission,
  hasGlobalRole,
  sessionHasExactPermission,
} from '../../../../client/session/permissions';

/** Who is signed in and what they may do, as screens, menus and guards ask for it. */
export interface Access {
  session: SessionRecord | null;
  isProprietario: boolean;
  isSuporte: boolean;
  isPortalAdmin: boolean;
  /** False for global roles: no routine, no offline store, no synchronisation. */
  canOperateExecutions: boolean;
  hasPermission(code: PermissionCode): boolean;
  /** For rights given by name in this Portal, which neither `*` nor a manage code stands for. */
  hasExactLocalPermission(code: PermissionCode): boolean;
}

export function accessOf(session: SessionRecord | null): Access {
  const roles = session?.user.papeis_globais ?? [];
  return {
    session,
    isProprietario: roles.includes('PROPRIETARIO'),
    isSuporte: roles.includes('SUPORTE'),
    isPortalAdmin: session?.user.portal_admin === true,
    canOperateExecutions: session !== null && !hasGlobalRole(session),
    hasPermission: (code) => grantsPermission(session?.user.permissoes, code),
    hasExactLocalPermission: (code) => sessionHasExactPermission(session, code),
  };
}
