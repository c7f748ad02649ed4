/** The places that a person may open, in the order and the words of the menu. */

import type { PortalVocabulary } from '../../../../client/records/portal';
import type { PermissionCode } from '../../../../client/session/permissionLists';
import {
  EXECUTION_PERMISSIONS,
  FORM_SCREEN_PERMISSIONS,
  PROFILE_PERMISSIONS,
  TARGET_PERMISSIONS,
  TARGET_TYPE_PERMISSIONS,
  TEAM_PERMISSIONS,
  USER_PERMISSIONS,
} from '../../../../client/session/permissionLists';
import { canViewAudit } from '../../../../client/session/permissions';
import { canViewReviews, mayAccessActivities } from '../../routes/addresses/landing';
import type { Access } from '../../session/access/access';
import { layoutAccess, withoutBottomNavEntries } from './bottomNavigation';
import type { NavigationIcon } from './navigationIcons';

export interface NavigationEntry {
  path: string;
  label: string;
  icon: NavigationIcon;
}

export interface MenuGroup {
  caption: string | null;
  entries: NavigationEntry[];
}

type Place = [allowed: boolean, path: string, label: string, icon: NavigationIcon];

function open(places: Place[]): NavigationEntry[] {
  return places.filter(([allowed]) => allowed).map(([, path, label, icon]) => ({ path, label, icon }));
}

function mainMenuItems(auth: Access, vocabulary: PortalVocabulary): NavigationEntry[] {
  const any = (...codes: PermissionCode[]) => codes.some(auth.hasPermission);
  const reviews = canViewReviews(auth.session?.user.permissoes);
  return open([
    [mayAccessActivities(auth), '/minha-rotina', vocabulary.rotina.label, 'routine'],
    [any('DASHBOARD_VISUALIZAR'), '/dashboard', 'Dashboard', 'dashboard'],
    [any(...TEAM_PERMISSIONS), '/equipes', 'Estrutura', 'teams'],
    [any(...TARGET_PERMISSIONS), '/alvos', vocabulary.alvo.plural, 'targets'],
    [
      any(...TARGET_TYPE_PERMISSIONS),
      '/classificacoes',
      vocabulary.classificacaoAlvo.plural,
      'classifications',
    ],
    [any(...FORM_SCREEN_PERMISSIONS), '/formularios', vocabulary.formulario.plural, 'forms'],
    [any(...EXECUTION_PERMISSIONS), '/execucoes', vocabulary.execucao.plural, 'executions'],
    [reviews, '/execucoes/revisoes', vocabulary.revisao.plural, 'reviews'],
    [any(...USER_PERMISSIONS), '/usuarios', 'Usuários', 'users'],
    [any('BI_VISUALIZAR'), '/bi', 'BI', 'bi'],
    [any(...PROFILE_PERMISSIONS), '/perfis', 'Perfis', 'profiles'],
  ]);
}

function settingsMenuItems({ hasPermission, hasExactLocalPermission: hasExact }: Access) {
  return open([
    [
      hasPermission('NOMENCLATURAS_GERENCIAR'),
      '/configuracoes/nomenclaturas',
      'Personalização',
      'vocabulary',
    ],
    [
      hasExact('PORTAL_IDENTIDADE_VISUAL_GERENCIAR'),
      '/configuracoes/identidade-visual',
      'Identidade visual',
      'branding',
    ],
    [
      hasPermission('REVISOES_MOTIVOS_GERENCIAR'),
      '/configuracoes/motivos-revisao',
      'Motivos de revisão',
      'review-reasons',
    ],
    [
      hasExact('POLITICAS_SEGURANCA_GERENCIAR'),
      '/configuracoes/seguranca',
      'Políticas de segurança',
      'security',
    ],
  ]);
}

function securityMenuItems({ hasExactLocalPermission: hasExact }: Access) {
  return open([
    [hasExact('SESSOES_GERENCIAR'), '/seguranca/sessoes-portal', 'Sessões do Portal', 'sessions'],
  ]);
}

export function adminMenuItems({ session, isProprietario, isSuporte }: Access) {
  return open([
    [canViewAudit(session), '/auditoria', 'Auditoria', 'audit'],
    [isProprietario, '/plataforma', 'Plataforma', 'platform'],
    [isProprietario || isSuporte, '/plataforma/identidades-globais', 'Usuários Globais', 'global-users'],
  ]);
}

/** On a narrow screen the menu leaves out what the bottom navigation offers already. */
export function menuGroups(auth: Access, vocabulary: PortalVocabulary, isWide: boolean): MenuGroup[] {
  const main = mainMenuItems(auth, vocabulary);
  const groups: MenuGroup[] = [
    isWide
      ? { caption: null, entries: main }
      : { caption: 'Web Administrativa', entries: withoutBottomNavEntries(main, layoutAccess(auth)) },
    { caption: 'Configurações', entries: settingsMenuItems(auth) },
    { caption: 'Segurança', entries: securityMenuItems(auth) },
    { caption: 'Administração', entries: adminMenuItems(auth) },
  ];
  return groups.filter(({ entries }) => entries.length > 0);
}

/** The entry that the current page belongs to: of a place and a place inside it, the inner one. */
export function selectedMenuPath(groups: MenuGroup[], currentPath: string): string | undefined {
  return groups
    .flatMap(({ entries }) => entries.map(({ path }) => path))
    .filter((path) => currentPath === path || currentPath.startsWith(`${path}/`))
    .sort((a, b) => b.length - a.length)[0];
}
