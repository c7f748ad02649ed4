/** Checks whether the user may see their lists without a connection. */
import { grantsPermission } from '../../client/session/permissions';
import { canWorkReviewQueue } from '../../form/access/reviewAccess';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { CodedError } from '../../text/data/codedErrors';
import type { OfflineIdentity } from '../vault/offlineAvailability';

/** Error whose message can be shown to the user. */
export class RoutineOfflineError extends CodedError {
  constructor(
    code: string,
    message: string,
    /** Whether opening the vault would help. */
    readonly unlockRequired = false,
  ) {
    super(code, message);
    this.name = 'RoutineOfflineError';
  }
}

/** Each of these permissions lets the user see executions. */
const ROUTINE_EXECUTION_PERMISSIONS = [
  'EXECUCOES_VISUALIZAR',
  'EXECUCOES_INICIAR',
  'EXECUCOES_RESPONDER',
  'EXECUCOES_FINALIZAR',
  'EXECUCOES_EDITAR',
] as const;

const maySeeRoutine = (permissions: readonly string[]) =>
  grantsPermission(permissions, 'ATIVIDADES_VISUALIZAR');
const maySeeExecutions = (permissions: readonly string[]) =>
  ROUTINE_EXECUTION_PERMISSIONS.some((code) => grantsPermission(permissions, code));

export const mayDownloadExecutions = (permissions: readonly string[] = []): boolean =>
  maySeeRoutine(permissions) && maySeeExecutions(permissions);

/** Whether the worker may send what they have filled, even if they can't see the list of executions any more. */
export const mayFillExecutions = (permissions: readonly string[] = []): boolean =>
  grantsPermission(permissions, 'EXECUCOES_INICIAR') && grantsPermission(permissions, 'EXECUCOES_RESPONDER');

/** The list of executions, the list of reviews, or what both have in common. */
export type RoutineArea = 'execucoes' | 'revisoes' | 'meta';

export function assertRoutineOfflinePermission(
  identity: OfflineIdentity,
  unlock: UnlockRecord,
  area: RoutineArea,
): void {
  if (!identity.canOperateExecutions) {
    throwPermissionDenied('Perfis sem capacidade operacional não podem consultar Minhas Pendências offline.');
  }
  if (unlock.usuarioId !== identity.usuarioId.trim() || unlock.empresaId !== identity.empresaId.trim()) {
    throw new RoutineOfflineError(
      'OFFLINE_IDENTITY_MISMATCH',
      'O banco local desbloqueado não corresponde ao usuário e Portal ativos.',
    );
  }
  const { permissions } = unlock;
  if (!maySeeRoutine(permissions)) {
    throwPermissionDenied('Sua autorização offline não inclui permissão para visualizar Minhas Pendências.');
  }
  if (area === 'execucoes' && !maySeeExecutions(permissions)) {
    throwPermissionDenied('Sua autorização offline não inclui permissão para consultar a fila de execuções.');
  }
  if (area === 'revisoes' && !canWorkReviewQueue(permissions)) {
    throwPermissionDenied('Sua autorização offline não inclui permissão para consultar a fila de revisões.');
  }
}

function throwPermissionDenied(message: string): never {
  throw new RoutineOfflineError('OFFLINE_PERMISSION_DENIED', message);
}
