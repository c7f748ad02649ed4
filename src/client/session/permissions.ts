/** What a session may do. The server checks every call again; these rules decide what people are offered. */
import type { SessionRecord } from '../records/account';
import type { PermissionCode } from './permissionLists';

/** Areas whose `<AREA>_GERENCIAR` stands for all their other codes. */
const MANAGED_AREAS = ['USUARIOS', 'PERFIS', 'EQUIPES', 'LOCAIS', 'FORMULARIOS', 'MIDIAS'];

function impliedManagePermission(code: string): string | null {
  if (code.startsWith('TIPOS_LOCAIS_')) return 'LOCAIS_GERENCIAR';
  const area = MANAGED_AREAS.find((candidate) => code.startsWith(`${candidate}_`));
  return area ? `${area}_GERENCIAR` : null;
}

/** Whether a list of codes grants this one: by itself, through `*`, or through the area's manage code. */
export function grantsPermission(permissions: readonly string[] | undefined, code: PermissionCode): boolean {
  if (!permissions) return false;
  const manageCode = impliedManagePermission(code);
  return (
    permissions.includes('*') ||
    permissions.includes(code) ||
    (manageCode !== null && permissions.includes(manageCode))
  );
}

/** Owners of the platform and its support staff: they administer, and never carry out executions. */
export function hasGlobalRole(session: SessionRecord | null): boolean {
  const roles = session?.user.papeis_globais ?? [];
  return roles.includes('PROPRIETARIO') || roles.includes('SUPORTE');
}

/** For rights that must have been given by name, in this Portal: neither `*` nor a manage code is enough. */
export function sessionHasExactPermission(session: SessionRecord | null, code: PermissionCode): boolean {
  return !hasGlobalRole(session) && (session?.user.permissoes ?? []).includes(code);
}

export function canViewAudit(session: SessionRecord | null): boolean {
  return hasGlobalRole(session) || sessionHasExactPermission(session, 'AUDITORIA_VISUALIZAR');
}
