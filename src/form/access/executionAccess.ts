/** Which executions a user may see, and which actions their status allows. */
import type { ExecutionStatus } from '../records/executionRecords';

/** Any one of these permissions lets a user see executions of every status. */
const GENERAL_PERMISSIONS = [
  'EXECUCOES_VISUALIZAR',
  'EXECUCOES_GERENCIAR',
  'EXECUCOES_ALTERAR',
  'EXECUCOES_CANCELAR',
  'EXECUCOES_EXPORTAR',
] as const;

/** For each status, the permissions to view its executions or to work on them. Any one lets a user see them. */
const STATUS_PERMISSIONS = {
  PENDENTE: ['EXECUCOES_VISUALIZAR_PENDENTES', 'EXECUCOES_RESPONDER', 'EXECUCOES_INICIAR'],
  EM_ANDAMENTO: ['EXECUCOES_VISUALIZAR_EM_ANDAMENTO', 'EXECUCOES_RESPONDER', 'EXECUCOES_FINALIZAR'],
  AGUARDANDO_REVISAO: ['EXECUCOES_VISUALIZAR_AGUARDANDO_REVISAO'],
  CORRECAO_SOLICITADA: ['EXECUCOES_VISUALIZAR_CORRECAO_SOLICITADA', 'EXECUCOES_RESPONDER'],
  FINALIZADA: ['EXECUCOES_VISUALIZAR_FINALIZADAS'],
  REPROVADA: ['EXECUCOES_VISUALIZAR_REPROVADAS'],
  CANCELADA: ['EXECUCOES_VISUALIZAR_CANCELADAS'],
} as const satisfies Record<ExecutionStatus, readonly string[]>;

type ExecutionPermission =
  (typeof GENERAL_PERMISSIONS)[number] | (typeof STATUS_PERMISSIONS)[ExecutionStatus][number];

/**
 * `hasPermission` must also accept permissions that are implied by `*` or a manage permission. Executions of an unknown
 * status are hidden.
 */
export function canSeeExecutionStatus(
  status: string,
  hasPermission: (code: ExecutionPermission) => boolean,
): boolean {
  const permissions = (STATUS_PERMISSIONS as Partial<Record<string, readonly ExecutionPermission[]>>)[status];
  return permissions !== undefined && [...GENERAL_PERMISSIONS, ...permissions].some(hasPermission);
}

export function isOpenExecutionStatus(status: string | null | undefined): boolean {
  return status === 'PENDENTE' || status === 'EM_ANDAMENTO' || status === 'CORRECAO_SOLICITADA';
}

export interface ExecutionRights {
  canStart: boolean;
  canRespond: boolean;
  canFinalize: boolean;
}

export const canOpenFormsInProgress = ({ canRespond, canFinalize }: ExecutionRights) =>
  canRespond || canFinalize;

interface ExecutionActions extends ExecutionRights {
  canResubmit: boolean;
  canOpenRunner: boolean;
}

export function executionActionFlags(
  status: string | null | undefined,
  rights: ExecutionRights,
): ExecutionActions {
  const isRunning = status === 'EM_ANDAMENTO';
  const isSentBack = status === 'CORRECAO_SOLICITADA';
  const canRespond = (isRunning || isSentBack) && rights.canRespond;
  const canFinalize = isRunning && rights.canFinalize;
  return {
    canStart: status === 'PENDENTE' && rights.canStart,
    canRespond,
    canFinalize,
    canResubmit: isSentBack && rights.canRespond && rights.canFinalize,
    canOpenRunner: canRespond || canFinalize,
  };
}
