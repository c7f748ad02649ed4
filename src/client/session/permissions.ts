/** What the user may do. The server checks every request again; these rules only decide what screens offer. */
import type { SessionRecord } from '../records/account';
import type { PermissionCode } from './permissionLists';

/** Areas in which `<AREA>_GERENCIAR` includes all other permissions. */
const MANAGED_AREAS = ['USUARIOS', 'PERFIS', 'EQUIPES', 'LOCAIS', 'FORMULARIOS', 'MIDIAS'];

function impliedManagePermission(code: string): string | null {
  if (code.startsWith('TIPOS_LOCAIS_')) return 'LOCAIS_GERENCIAR';
  const area = MANAGED_AREAS.find((candidate) => code.startsWith(`${candidate}_`));
  return area ? `${area}_GERENCIAR` : null;
}

/** Whether the list contains the permission, `*`, or the `_GERENCIAR` of its area. */
export function grantsPermission(permissions: readonly string[] | undefined, code: PermissionCode): boolean {
  if (!permissions) return false;
  const manageCode = impliedManagePermission(code);
  return (
    permissions.includes('*') ||
    permissions.includes(code) ||
    (manageCode !== null && permissions.includes(manageCode))
  );
}

/** Whether the user is an owner or supporter of the platform: they administer, and never fill executions. */
export function hasGlobalRole(session: SessionRecord | null): boolean {
  const roles = session?.user.papeis_globais ?? [];
  return roles.includes('PROPRIETARIO') || roles.includes('SUPORTE');
}

/**
 * Whether the user has this very permission in this Portal, not only one that includes it, such as `*`. Always false
 * for users with a global role.
 */
export function sessionHasExactPermission(session: SessionRecord | null, code: PermissionCode): boolean {
  return !hasGlobalRole(session) && (session?.user.permissoes ?? []).includes(code);
}

export function canViewAudit(session: SessionRecord | null): boolean {
  return hasGlobalRole(session) || sessionHasExactPermission(session, 'AUDITORIA_VISUALIZAR');
}
