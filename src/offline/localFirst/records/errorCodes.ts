/** Classifies the error codes that are stored with executions on this phone. */
import {
  FAILURES,
  type FailureCode,
  type FailureCodeOfKind,
  getFailureMeaning,
} from '../../../form/failureCodes';
import type { LocalFirstState } from '../../../form/localFirstState';
import type { ExecutionStatus } from '../../../form/records/executionRecords';
import { errorCodeOf } from '../../../text/data/codedErrors';
import { isTextMatching } from '../../../text/data/records';

/** Error codes by server status, for executions that ended elsewhere. */
const ENDED_STATUS_CODES: Partial<Record<string, string>> = {
  CANCELADA: 'LOCALFIRST_EXECUTION_CANCELLED',
  FINALIZADA: 'LOCALFIRST_EXECUTION_FINALIZED',
  AGUARDANDO_REVISAO: 'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
  CORRECAO_SOLICITADA: 'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
  REPROVADA: 'LOCALFIRST_EXECUTION_REJECTED',
  DELETED: 'LOCALFIRST_EXECUTION_REMOVED',
} satisfies Partial<Record<ExecutionStatus | 'DELETED', FailureCodeOfKind<'ended'>>>;

/**
 * A planner has changed the execution since its download. The server refuses its uploads until that is undone or the
 * execution ends.
 */
export const CHANGED_BY_PLANNER: FailureCode = 'LOCALFIRST_PREPARATION_INVALIDATED';

/** Returns null for statuses in which the phone's copy may still be sent, and for unknown statuses. */
export const errorCodeForEndedStatus = (status: string) => ENDED_STATUS_CODES[status] ?? null;

export const isExecutionEndedErrorCode = (code: string | null | undefined) =>
  getFailureMeaning(code).kind === 'ended';

/**
 * Whether a finished execution with this error leaves the queue. A cancelled one stays until the worker has discarded
 * it.
 */
export const shouldLeaveQueueOnError = (code: string) =>
  isExecutionEndedErrorCode(code) && code !== 'LOCALFIRST_EXECUTION_CANCELLED';

export const isDamagedRecordsErrorCode = (code: string | null | undefined) =>
  getFailureMeaning(code).kind === 'damaged';

/** Creates handlers for `catch` that return `result` for failures of this kind, and rethrow all others. */
const createFallbackFor =
  (kind: 'damaged' | 'withoutRight') =>
  <Result>(result: Result) =>
  (failure: unknown): Result => {
    if (getFailureMeaning(errorCodeOf(failure)).kind === kind) return result;
    throw failure;
  };

/**
 * For `catch`: returns the fallback if an execution's records are damaged, so that a loop over many executions can go
 * on.
 */
export const fallbackIfDamaged = createFallbackFor('damaged');

/**
 * For `catch`: returns the fallback if the user lacks the permission. The session may have outdated permissions, but
 * the vault was opened with the current ones.
 */
export const fallbackIfDenied = createFallbackFor('withoutRight');

/** Error codes of executions that the work package no longer contains, or contains with changes. */
export const WORK_PACKAGE_CONFLICT_CODES: readonly string[] = Object.keys(FAILURES).filter(
  (code) => getFailureMeaning(code).kind === 'takenBack',
);

/** Whether the execution has ended on the server. Only then may the worker discard the answers. */
export const isTerminalConflict = (state: LocalFirstState, code: string | null | undefined) =>
  state === 'CONFLITO' && isExecutionEndedErrorCode(code);

const REPORTED_CODES =
  /^((DBFIRST|LOCALFIRST|WORK_PACKAGE|OFFLINE|START2|EXECUTION|RECONCILIATION|MEDIA|ILLUSTRATIONS?)_[A-Z\d_]{1,80}|NETWORK_UNAVAILABLE|VALIDATION_ERROR)$/;

/** Replaces unknown codes in diagnostics that leave the phone: they may be error messages with private content. */
export function sanitizeStoredErrorCode(code: unknown): string | null {
  if (code == null) return null;
  return isTextMatching(code, REPORTED_CODES) ? code : 'UNCLASSIFIED_ERROR';
}
