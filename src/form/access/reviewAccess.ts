/** Which reviews the codes of a session, or of an offline grant, let somebody see and work on. */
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

/** Any one of them opens the area of reviews. */
export const REVIEW_PERMISSIONS = [
  'REVISOES_ALTERAR',
  'REVISOES_FINALIZAR',
  'REVISOES_REATRIBUIR',
  'REVISOES_EXPORTAR',
  ...Object.values(VIEW_PERMISSION),
];

type PermissionList = readonly string[] | null | undefined;

const holdsAny = (permissions: PermissionList, ...codes: string[]) =>
  permissions?.some((code) => codes.includes(code)) ?? false;

/** Whoever works on reviews without being limited to some statuses sees them all. */
export function visibleReviewStatuses(permissions: PermissionList): ReviewStatus[] {
  if (holdsAny(permissions, '*', 'EXECUCOES_GERENCIAR_REVISOES', 'EXECUCOES_REVISAR')) {
    return [...REVIEW_STATUSES];
  }
  const allowed = REVIEW_STATUSES.filter((status) => holdsAny(permissions, VIEW_PERMISSION[status]));
  if (allowed.length > 0 || !holdsAny(permissions, ...REVIEW_PERMISSIONS)) return allowed;
  return [...REVIEW_STATUSES];
}

export function canWorkReviewQueue(permissions: PermissionList): boolean {
  return holdsAny(permissions, '*', 'REVISOES_ALTERAR', 'REVISOES_FINALIZAR');
}
