import type { SessionRecord } from '../../../../client/records/account';
import type { PermissionCode } from '../../../../client/session/permissionLists';
import {
  grantsPermission,
  hasGlobalRole,
  sessionHasExactPermission,
} from '../../../../client/session/permissions';

/** The session and its permissions, for screens, menus and route guards. */
export interface Access {
  session: SessionRecord | null;
  isProprietario: boolean;
  isSuporte: boolean;
  isPortalAdmin: boolean;
  /** False for users with a global role: they have no routine, offline storage or synchronisation. */
  canOperateExecutions: boolean;
  hasPermission(code: PermissionCode): boolean;
  /**
   * Whether the user has this very permission in this Portal, not only one that includes it, such as `*`. Always false
   * for users with a global role.
   */
  hasExactLocalPermission(code: PermissionCode): boolean;
}

export function accessRightsOf(session: SessionRecord | null): Access {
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
