/**
 * The pages of the main menu, in its order. The menu, the start page, the bottom navigation and `guards.tsx` all use
 * this table to decide who may open a page. For a new page, the compiler demands a screen in `AppRoutes.tsx` and an
 * icon in `menuPageIcons.ts`: they aren't set here, as the sign-in page loads this file and needs neither.
 */
import type { PortalVocabulary } from '../../../client/records/portal';
import {
  EXECUTION_PERMISSIONS,
  FORM_SCREEN_PERMISSIONS,
  type PermissionCode,
  PROFILE_PERMISSIONS,
  TARGET_PERMISSIONS,
  TARGET_TYPE_PERMISSIONS,
  TEAM_PERMISSIONS,
  USER_PERMISSIONS,
} from '../../../client/session/permissionLists';
import { canViewAudit } from '../../../client/session/permissions';
import { REVIEW_PERMISSIONS } from '../../../form/access/reviewAccess';
import type { Access } from '../session/access/access';

interface MenuPage {
  path: string;
  /** A function, if the Portal can have its own term for the page. */
  label: string | ((vocabulary: PortalVocabulary) => string);
  mayOpen: (access: Access) => boolean;
  /** Heading in the menu. Pages for daily work come first, without one. */
  heading?: 'Configurações' | 'Segurança' | 'Administração';
}

const hasAnyOf =
  (...codes: PermissionCode[]) =>
  ({ hasPermission }: Access) =>
    codes.some(hasPermission);

const hasExactly =
  (code: PermissionCode) =>
  ({ hasExactLocalPermission }: Access) =>
    hasExactLocalPermission(code);

/** Reviews need one of their own permissions, or the one for everything. No other permission includes them. */
export function canViewReviews(permissions: readonly string[] | undefined): boolean {
  return permissions?.some((code) => code === '*' || REVIEW_PERMISSIONS.includes(code)) ?? false;
}

const menuPages = {
  routine: {
    path: '/minha-rotina',
    label: ({ rotina }) => rotina.label,
    mayOpen: ({ canOperateExecutions, hasPermission }) =>
      canOperateExecutions && hasPermission('ATIVIDADES_VISUALIZAR'),
  },
  dashboard: { path: '/dashboard', label: 'Dashboard', mayOpen: hasAnyOf('DASHBOARD_VISUALIZAR') },
  teams: { path: '/equipes', label: 'Estrutura', mayOpen: hasAnyOf(...TEAM_PERMISSIONS) },
  targets: { path: '/alvos', label: ({ alvo }) => alvo.plural, mayOpen: hasAnyOf(...TARGET_PERMISSIONS) },
  classifications: {
    path: '/classificacoes',
    label: ({ classificacaoAlvo }) => classificacaoAlvo.plural,
    mayOpen: hasAnyOf(...TARGET_TYPE_PERMISSIONS),
  },
  forms: {
    path: '/formularios',
    label: ({ formulario }) => formulario.plural,
    mayOpen: hasAnyOf(...FORM_SCREEN_PERMISSIONS),
  },
  executions: {
    path: '/execucoes',
    label: ({ execucao }) => execucao.plural,
    mayOpen: hasAnyOf(...EXECUTION_PERMISSIONS),
  },
  reviews: {
    path: '/execucoes/revisoes',
    label: ({ revisao }) => revisao.plural,
    mayOpen: ({ session }) => canViewReviews(session?.user.permissoes),
  },
  users: { path: '/usuarios', label: 'Usuários', mayOpen: hasAnyOf(...USER_PERMISSIONS) },
  bi: { path: '/bi', label: 'BI', mayOpen: hasAnyOf('BI_VISUALIZAR') },
  profiles: { path: '/perfis', label: 'Perfis', mayOpen: hasAnyOf(...PROFILE_PERMISSIONS) },

  vocabulary: {
    path: '/configuracoes/nomenclaturas',
    label: 'Personalização',
    mayOpen: hasAnyOf('NOMENCLATURAS_GERENCIAR'),
    heading: 'Configurações',
  },
  branding: {
    path: '/configuracoes/identidade-visual',
    label: 'Identidade visual',
    mayOpen: hasExactly('PORTAL_IDENTIDADE_VISUAL_GERENCIAR'),
    heading: 'Configurações',
  },
  reviewReasons: {
    path: '/configuracoes/motivos-revisao',
    label: 'Motivos de revisão',
    mayOpen: hasAnyOf('REVISOES_MOTIVOS_GERENCIAR'),
    heading: 'Configurações',
  },
  portalPolicy: {
    path: '/configuracoes/seguranca',
    label: 'Políticas de segurança',
    mayOpen: hasExactly('POLITICAS_SEGURANCA_GERENCIAR'),
    heading: 'Configurações',
  },

  portalSessions: {
    path: '/seguranca/sessoes-portal',
    label: 'Sessões do Portal',
    mayOpen: hasExactly('SESSOES_GERENCIAR'),
    heading: 'Segurança',
  },

  audit: {
    path: '/auditoria',
    label: 'Auditoria',
    mayOpen: ({ session }) => canViewAudit(session),
    heading: 'Administração',
  },
  platform: {
    path: '/plataforma',
    label: 'Plataforma',
    mayOpen: ({ isProprietario }) => isProprietario,
    heading: 'Administração',
  },
  identities: {
    path: '/plataforma/identidades-globais',
    label: 'Usuários Globais',
    mayOpen: ({ isProprietario, isSuporte }) => isProprietario || isSuporte,
    heading: 'Administração',
  },
} satisfies Record<string, MenuPage>;

export type MenuPageName = keyof typeof menuPages;
export const MENU_PAGES: Record<MenuPageName, MenuPage> = menuPages;
export const MENU_PAGE_NAMES = Object.keys(menuPages) as MenuPageName[];

export function menuPageLabel(page: MenuPageName, vocabulary: PortalVocabulary): string {
  const { label } = MENU_PAGES[page];
  return typeof label === 'string' ? label : label(vocabulary);
}
