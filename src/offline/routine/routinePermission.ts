/** Whether the open vault lets this person see their work without a connection, and why not. */
import { grantsPermission } from '../../client/session/permissions';
import { canWorkReviewQueue } from '../../form/access/reviewAccess';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { CodedError } from '../../text/data/codedErrors';
import type { OfflineIdentity } from '../vault/offlineAvailability';

/** Its message is written for people. */
export class RoutineOfflineError extends CodedError {
  constructor(
    code: string,
    message: string,
    /** Opening the vault would help. */
    readonly unlockRequired = false,
  ) {
    super(code, message);
    this.name = 'RoutineOfflineError';
  }
}

/** Any of these lets somebody see executions. */
const ROUTINE_EXECUTION_PERMISSIONS = [
  'EXECUCOES_VISUALIZAR',
  'EXECUCOES_INICIAR',
  'EXECUCOES_RESPONDER',
  'EXECUCOES_FINALIZAR',
  'EXECUCOES_EDITAR',
] as const;

const maySeeWork = (permissions: readonly string[]) => grantsPermission(permissions, 'ATIVIDADES_VISUALIZAR');
const maySeeExecutions = (permissions: readonly string[]) =>
  ROUTINE_EXECUTION_PERMISSIONS.some((code) => grantsPermission(permissions, code));

/** Whoever may not gets no executions on the phone. */
export const mayReceiveExecutions = (permissions: readonly string[] = []): boolean =>
  maySeeWork(permissions) && maySeeExecutions(permissions);

/** Enough to send what was filled: the list of work may have been hidden from its worker since. */
export const mayFillExecutions = (permissions: readonly string[] = []): boolean =>
  grantsPermission(permissions, 'EXECUCOES_INICIAR') && grantsPermission(permissions, 'EXECUCOES_RESPONDER');

/** What is read: the two lists, or what is said about both. */
export type RoutineArea = 'execucoes' | 'revisoes' | 'meta';

export function assertRoutineOfflinePermission(
  identity: OfflineIdentity,
  unlock: UnlockRecord,
  area: RoutineArea,
): void {
  if (!identity.canOperateExecutions) {
    deny('Perfis sem capacidade operacional não podem consultar Minhas Pendências offline.');
  }
  if (unlock.usuarioId !== identity.usuarioId.trim() || unlock.empresaId !== identity.empresaId.trim()) {
    throw new RoutineOfflineError(
      'OFFLINE_IDENTITY_MISMATCH',
      'O banco local desbloqueado não corresponde ao usuário e Portal ativos.',
    );
  }
  const { permissions } = unlock;
  if (!maySeeWork(permissions)) {
    deny('Sua autorização offline não inclui permissão para visualizar Minhas Pendências.');
  }
  if (area === 'execucoes' && !maySeeExecutions(permissions)) {
    deny('Sua autorização offline não inclui permissão para consultar a fila de execuções.');
  }
  if (area === 'revisoes' && !canWorkReviewQueue(permissions)) {
    deny('Sua autorização offline não inclui permissão para consultar a fila de revisões.');
  }
}

function deny(message: string): never {
  throw new RoutineOfflineError('OFFLINE_PERMISSION_DENIED', message);
}
