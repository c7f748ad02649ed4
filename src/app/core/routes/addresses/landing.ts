/** Where somebody lands who named no address, or one that isn't theirs to see. */

import {
  EXECUTION_PERMISSIONS,
  FORM_PERMISSIONS,
  PROFILE_PERMISSIONS,
  TARGET_PERMISSIONS,
  TARGET_TYPE_PERMISSIONS,
  TEAM_PERMISSIONS,
  USER_PERMISSIONS,
} from '../../../../client/session/permissionLists';
import { canViewAudit } from '../../../../client/session/permissions';
import { REVIEW_PERMISSIONS } from '../../../../form/access/reviewAccess';
import type { Access } from '../../session/access/access';

type ExecutionAccess = Pick<Access, 'canOperateExecutions' | 'hasPermission'>;

export function mayCreateIndividualExecution({
  canOperateExecutions,
  hasPermission,
}: ExecutionAccess): boolean {
  return canOperateExecutions && hasPermission('EXECUCOES_CRIAR_INDIVIDUAL');
}

export function mayAccessActivities({ canOperateExecutions, hasPermission }: ExecutionAccess): boolean {
  return canOperateExecutions && hasPermission('ATIVIDADES_VISUALIZAR');
}

/** Reviews open to whoever holds one of their codes, or all codes; nothing implies them. */
export function canViewReviews(permissions: readonly string[] | undefined): boolean {
  return permissions?.some((code) => code === '*' || REVIEW_PERMISSIONS.includes(code)) ?? false;
}

export function mobileDefaultRoute(auth: Access): string {
  if (mayAccessActivities(auth)) return '/minha-rotina';
  if (canViewReviews(auth.session?.user.permissoes)) return '/execucoes/revisoes';
  if (EXECUTION_PERMISSIONS.some(auth.hasPermission)) return '/execucoes';
  if (TARGET_PERMISSIONS.some(auth.hasPermission)) return '/alvos';
  return '/meu-perfil';
}

export function webLandingRoute(auth: Access): string {
  const { hasPermission } = auth;
  if (auth.isProprietario || auth.isSuporte) return '/auditoria';
  if (hasPermission('DASHBOARD_VISUALIZAR')) return '/dashboard';
  if (mayAccessActivities(auth)) return '/minha-rotina';
  if (auth.isPortalAdmin || USER_PERMISSIONS.some(hasPermission)) return '/usuarios';
  if (TEAM_PERMISSIONS.some(hasPermission)) return '/equipes';
  if (TARGET_PERMISSIONS.some(hasPermission)) return '/alvos';
  if (TARGET_TYPE_PERMISSIONS.some(hasPermission)) return '/classificacoes';
  if (FORM_PERMISSIONS.some(hasPermission)) return '/formularios';
  if (EXECUTION_PERMISSIONS.some(hasPermission)) return '/execucoes';
  if (canViewReviews(auth.session?.user.permissoes)) return '/execucoes/revisoes';
  if (hasPermission('BI_VISUALIZAR')) return '/bi';
  if (PROFILE_PERMISSIONS.some(hasPermission)) return '/perfis';
  if (hasPermission('NOMENCLATURAS_GERENCIAR')) return '/configuracoes/nomenclaturas';
  if (auth.hasExactLocalPermission('PORTAL_IDENTIDADE_VISUAL_GERENCIAR'))
    return '/configuracoes/identidade-visual';
  if (canViewAudit(auth.session)) return '/auditoria';
  return '/meu-perfil';
}
