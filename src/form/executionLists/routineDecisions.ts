/** What the worker's list does with a row, given what the phone holds of it. */
import type { AvailableAction, ExecutionStatus, RoutineRow } from '../records/executionRecords';

/** `mode` is that of the last response: a list read from the phone stays local until the next. */
export function isOfflineLocalMode(
  enabled: boolean,
  isOffline: boolean,
  mode: string | null | undefined,
): boolean {
  return enabled && (isOffline || mode === 'offline-local');
}

export type OfflineOpenDecision = 'DETAIL' | 'RUNNER' | 'BLOCK_START' | 'BLOCK_UNPREPARED';

/**
 * Which screen opens an execution. `mayRespondHere` says that the person has the right to answer and the phone an
 * identity to keep the answers under; an execution that is still to be started must be whole on the phone besides.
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

/** `preparedIds` are the executions that were made ready one by one, before whole work packages were downloaded. */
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

/** Changes when the person's rights do: rows read under another signature are not shown again. */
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
