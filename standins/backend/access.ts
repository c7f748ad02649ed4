/** Access control: the user behind a request, and what that user may currently do in the session's Portal. */
import type { BackendData, Portal } from './data/backendData';
import type { AccessProfile, Account, PortalLink } from './data/people';
import type { Session } from './data/sessions';

export interface Caller {
  session: Session;
  account: Account;
  portal: Portal;
  permissions: string[];
}

export type AccessRule = (caller: Caller) => boolean;

export const findPortalLink = (account: Account, portal: Portal): PortalLink | undefined =>
  account.vinculos.find((link) => link.empresa_id === portal.id);

export function mayEnterPortal(account: Account, portal: Portal): boolean {
  if (account.bloqueio || !portal.ativo) return false;
  return account.papeis_globais.includes('PROPRIETARIO') || findPortalLink(account, portal)?.ativo === true;
}

export const enterablePortals = (data: BackendData, account: Account): Portal[] =>
  [...data.portals.values()]
    .filter((portal) => mayEnterPortal(account, portal))
    .sort((a, b) => a.nome.localeCompare(b.nome, 'pt-BR'));

const activeProfiles = (account: Account, portal: Portal): AccessProfile[] =>
  (findPortalLink(account, portal)?.perfil_ids ?? []).flatMap((id) => {
    const profile = portal.perfis.get(id);
    return profile?.ativo ? [profile] : [];
  });

/** Users with a global role get `*`, every permission. Routes for a Portal's own users also exclude global roles. */
export function permissionsIn(account: Account, portal: Portal): string[] {
  if (account.papeis_globais.length > 0) return ['*'];
  return [...new Set(activeProfiles(account, portal).flatMap((profile) => profile.permissoes))];
}

export const isPortalAdmin = (account: Account, portal: Portal) =>
  activeProfiles(account, portal).some((profile) => profile.protegido);

/** Permission prefixes whose "manage" code includes all other codes with the prefix. */
const MANAGED_AREAS: [prefix: string, code: string][] = [
  ['USUARIOS_', 'USUARIOS_GERENCIAR'],
  ['PERFIS_', 'PERFIS_GERENCIAR'],
  ['EQUIPES_', 'EQUIPES_GERENCIAR'],
  ['LOCAIS_', 'LOCAIS_GERENCIAR'],
  ['TIPOS_LOCAIS_', 'LOCAIS_GERENCIAR'],
  ['FORMULARIOS_', 'FORMULARIOS_GERENCIAR'],
  ['MIDIAS_', 'MIDIAS_GERENCIAR'],
];

export const signedIn: AccessRule = () => true;

/** Whether a list of permissions includes a code: directly, by `*`, or by the "manage" code of its area. */
export function includesPermission(permissions: readonly string[], code: string): boolean {
  const manages = MANAGED_AREAS.find(([prefix]) => code.startsWith(prefix))?.[1];
  return (
    permissions.includes(code) ||
    permissions.includes('*') ||
    (manages !== undefined && permissions.includes(manages))
  );
}

export const hasPermission =
  (code: string): AccessRule =>
  ({ permissions }) =>
    includesPermission(permissions, code);

/** Allows callers with any permission that starts with the prefix. */
export const hasPermissionFor =
  (prefix: string): AccessRule =>
  ({ permissions }) =>
    permissions.some((code) => code === '*' || code.startsWith(prefix));

/** Requires the code itself, not `*` or a "manage" code, and excludes users with a global role. */
export const hasExactPermission =
  (code: string): AccessRule =>
  ({ permissions, account }) =>
    permissions.includes(code) && account.papeis_globais.length === 0;

/** Allows only the platform's owners; `isPlatformStaff` also allows its support users. */
export const isPlatformOwner: AccessRule = ({ account }) => account.papeis_globais.includes('PROPRIETARIO');
export const isPlatformStaff: AccessRule = ({ account }) => account.papeis_globais.length > 0;

export const either =
  (...rules: AccessRule[]): AccessRule =>
  (caller) =>
    rules.some((rule) => rule(caller));
