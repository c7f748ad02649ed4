/** Which reviews a user may see and work on, by the permissions of the session or of an offline grant. */
import type { ReviewStatus } from '../records/executionRecords';

const VIEW_PERMISSION: Readonly<Record<ReviewStatus, string>> = {
  PENDENTE: 'REVISOES_VISUALIZAR_PENDENTES',
  EM_ANALISE: 'REVISOES_VISUALIZAR_EM_ANALISE',
  APROVADA: 'REVISOES_VISUALIZAR_APROVADAS',
  REPROVADA: 'REVISOES_VISUALIZAR_REPROVADAS',
  AJUSTE_SOLICITADO: 'REVISOES_VISUALIZAR_AJUSTE_SOLICITADO',
  CANCELADA: 'REVISOES_VISUALIZAR_CANCELADAS',
};

const REVIEW_STATUSES = Object.keys(VIEW_PERMISSION) as ReviewStatus[];

/** Any one of these permissions gives access to the reviews area. */
export const REVIEW_PERMISSIONS = [
  'REVISOES_ALTERAR',
  'REVISOES_FINALIZAR',
  'REVISOES_REATRIBUIR',
  'REVISOES_EXPORTAR',
  ...Object.values(VIEW_PERMISSION),
];

type PermissionList = readonly string[] | null | undefined;

const hasAnyPermission = (permissions: PermissionList, ...codes: string[]) =>
  permissions?.some((code) => codes.includes(code)) ?? false;

/** Users who may work on reviews, but have no permission for single statuses, see the reviews of every status. */
export function visibleReviewStatuses(permissions: PermissionList): ReviewStatus[] {
  if (hasAnyPermission(permissions, '*', 'EXECUCOES_GERENCIAR_REVISOES', 'EXECUCOES_REVISAR')) {
    return [...REVIEW_STATUSES];
  }
  const allowed = REVIEW_STATUSES.filter((status) => hasAnyPermission(permissions, VIEW_PERMISSION[status]));
  if (allowed.length > 0 || !hasAnyPermission(permissions, ...REVIEW_PERMISSIONS)) return allowed;
  return [...REVIEW_STATUSES];
}

export function canWorkReviewQueue(permissions: PermissionList): boolean {
  return hasAnyPermission(permissions, '*', 'REVISOES_ALTERAR', 'REVISOES_FINALIZAR');
}
