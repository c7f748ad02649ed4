/** What follows from the codes that executions on this phone are marked with. */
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

/** What became of an execution that ended without this phone. */
const ENDINGS: Partial<Record<string, string>> = {
  CANCELADA: 'LOCALFIRST_EXECUTION_CANCELLED',
  FINALIZADA: 'LOCALFIRST_EXECUTION_FINALIZED',
  AGUARDANDO_REVISAO: 'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
  CORRECAO_SOLICITADA: 'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
  REPROVADA: 'LOCALFIRST_EXECUTION_REJECTED',
  DELETED: 'LOCALFIRST_EXECUTION_REMOVED',
} satisfies Partial<Record<ExecutionStatus | 'DELETED', FailureCodeOfKind<'ended'>>>;

/** The office has changed the execution since the phone got it: refused until that is undone, or the execution ends. */
export const CHANGED_BY_OFFICE: FailureCode = 'LOCALFIRST_PREPARATION_INVALIDATED';

/** Null while the phone's copy may still be sent, and for a status that newer servers have added. */
export const endingCode = (status: string) => ENDINGS[status] ?? null;

export const isEndingCode = (code: string | null | undefined) => getFailureMeaning(code).kind === 'ended';

/** The worker decides about a cancelled one before anything else is sent; any other has ended well without this phone. */
export const keepsNobodyWaiting = (code: string) =>
  isEndingCode(code) && code !== 'LOCALFIRST_EXECUTION_CANCELLED';

export const isDamage = (code: string | null | undefined) => getFailureMeaning(code).kind === 'damaged';

/** To catch with: gives `result` for failures of this kind. All others go on. */
const catching =
  (kind: 'damaged' | 'withoutRight') =>
  <Result>(result: Result) =>
  (failure: unknown): Result => {
    if (getFailureMeaning(errorCodeOf(failure)).kind === kind) return result;
    throw failure;
  };

/** For whoever goes through many executions. */
export const ifDamaged = catching('damaged');

/**
 * The vault was opened with the person's rights of now, and the session may still claim those of before. Whoever has
 * none to executions has none here.
 */
export const ifDenied = catching('withoutRight');

/** Why local work stopped when the day's download no longer offered its execution, or not as it was. */
export const WORK_PACKAGE_CONFLICT_CODES: readonly string[] = Object.keys(FAILURES).filter(
  (code) => getFailureMeaning(code).kind === 'takenBack',
);

/** Only then may the worker give up what they did. */
export const isTerminalConflict = (state: LocalFirstState, code: string | null | undefined) =>
  state === 'CONFLITO' && isEndingCode(code);

const REPORTED_CODES =
  /^((DBFIRST|LOCALFIRST|WORK_PACKAGE|OFFLINE|START2|EXECUTION|RECONCILIATION|MEDIA|ILLUSTRATIONS?)_[A-Z\d_]{1,80}|NETWORK_UNAVAILABLE|VALIDATION_ERROR)$/;

/** For reports that leave the phone: a code may be the message of anything, and hold anything. */
export function sanitizeStoredErrorCode(code: unknown): string | null {
  if (code == null) return null;
  return isTextMatching(code, REPORTED_CODES) ? code : 'UNCLASSIFIED_ERROR';
}
