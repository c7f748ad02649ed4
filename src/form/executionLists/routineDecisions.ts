/** Decides how the worker's list opens a row, given what the phone holds of the execution. */
import type { AvailableAction, ExecutionStatus, RoutineRow } from '../records/executionRecords';

/** `mode` says where the rows came from. Rows read from the phone count as offline until the server responds. */
export function isOfflineLocalMode(
  enabled: boolean,
  isOffline: boolean,
  mode: string | null | undefined,
): boolean {
  return enabled && (isOffline || mode === 'offline-local');
}

export type OfflineOpenDecision = 'DETAIL' | 'RUNNER' | 'BLOCK_START' | 'BLOCK_UNPREPARED';

/**
 * `mayRespondHere`: the worker may answer, and the phone knows for whom to store the answers. `isRowReady`: the phone's
 * copy is complete, without which an execution can't be started offline.
 */
export function offlineOpenDecision(
  status: ExecutionStatus,
  isOffline: boolean,
  mayRespondHere: boolean,
  isRowReady = false,
): OfflineOpenDecision {
  if (!isOffline) return 'DETAIL';
  if (status === 'PENDENTE') return mayRespondHere && isRowReady ? 'RUNNER' : 'BLOCK_START';
  if (status === 'EM_ANDAMENTO') return mayRespondHere ? 'RUNNER' : 'BLOCK_UNPREPARED';
  return 'DETAIL';
}

/** Whether the execution starts on the phone, with its first answer, instead of by a request. */
export function shouldStartLocally(
  status: ExecutionStatus,
  action: AvailableAction | null,
  isRowReady: boolean,
  mayRespondHere: boolean,
): boolean {
  return status === 'PENDENTE' && action === 'INICIAR' && isRowReady && mayRespondHere;
}

export function runnerOrStay(mayRespond: boolean): 'RUNNER' | 'STAY' {
  return mayRespond ? 'RUNNER' : 'STAY';
}

/** `preparedIds` are executions that were prepared for offline use individually, as was usual before work packages. */
export function isRoutineRowOfflineReady(
  row: RoutineRow,
  isWorkPackageActive: boolean,
  preparedIds: ReadonlySet<string>,
): boolean {
  const isPrepared = preparedIds.has(row.id);
  if (!isWorkPackageActive || !row._work_package_operational) return isPrepared;
  if (row._work_package_conflict) return false;
  return (
    row._work_package_operational === 'READY' ||
    (row._work_package_eligibility_code === 'LOCALFIRST_LEGACY_START2_PRESENT' && isPrepared)
  );
}

interface RoutineAccount {
  userId?: string | null;
  empresaId?: string | null;
  canOperateExecutions: boolean;
  isPortalAdmin: boolean;
  permissoes?: string[];
  papeisGlobais?: string[];
}

/** Text that changes with the user's permissions, so that rows loaded with other permissions aren't shown again. */
export function routineAuthSignature(account: RoutineAccount): string {
  const distinct = (codes: string[] = []) => [...new Set(codes)].sort().join(',');
  return [
    account.userId || 'none',
    account.empresaId || 'none',
    `op:${account.canOperateExecutions ? 1 : 0}`,
    `adm:${account.isPortalAdmin ? 1 : 0}`,
    distinct(account.permissoes),
    distinct(account.papeisGlobais),
  ].join('|');
}
