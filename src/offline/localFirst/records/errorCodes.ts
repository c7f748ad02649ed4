/** What the codes mean that executions on this phone fail with. */
import type { LocalFirstState } from '../../../form/localFirstState';
import type { ExecutionStatus } from '../../../form/records/executionRecords';
import { codeOf } from '../../../text/data/codedErrors';
import { isTextLike } from '../../../text/data/records';

/** What became of an execution that ended without this phone: nothing will ever be sent of it again. */
const ENDINGS: Partial<Record<string, string>> = {
  CANCELADA: 'LOCALFIRST_EXECUTION_CANCELLED',
  FINALIZADA: 'LOCALFIRST_EXECUTION_FINALIZED',
  AGUARDANDO_REVISAO: 'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
  CORRECAO_SOLICITADA: 'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
  REPROVADA: 'LOCALFIRST_EXECUTION_REJECTED',
  DELETED: 'LOCALFIRST_EXECUTION_REMOVED',
} satisfies Partial<Record<ExecutionStatus | 'DELETED', string>>;

/** The office has changed the execution since the phone got it: refused until that is undone, or the execution ends. */
export const CHANGED_BY_OFFICE = 'LOCALFIRST_PREPARATION_INVALIDATED';

/** Null while the phone's copy may still be sent, and for a status that newer servers have added. */
export const endingCode = (status: string) => ENDINGS[status] ?? null;

export const isEndingCode = (code: string | null | undefined) => Object.values(ENDINGS).includes(code ?? '');

/** The worker decides about a cancelled one before anything else is sent; any other has ended well without this phone. */
export const keepsNobodyWaiting = (code: string) =>
  isEndingCode(code) && code !== 'LOCALFIRST_EXECUTION_CANCELLED';

const DAMAGES =
  /^(LOCALFIRST_(HEAD|PACKAGE|PREPARATION|ANSWER|MEDIA_INDEX|MEDIA_PENDING)_INVALID|DBFIRST_(REQUEST|DRAFT_CHECKPOINT)_INVALID|MEDIA_(NOT_FOUND|CORRUPT|DECRYPT_FAILED|INTEGRITY_MISMATCH))$/;

/** The phone can't read records or files of an execution that lie on it. That says nothing about any other. */
export const isDamage = (code: string | null | undefined) => DAMAGES.test(code ?? '');

/** To catch with: `answer` for the failures that are meant. All others go on. */
const catching =
  (isMeant: (code: string) => boolean) =>
  <Answer>(answer: Answer) =>
  (failure: unknown): Answer => {
    if (isMeant(codeOf(failure))) return answer;
    throw failure;
  };

/** For whoever goes through many executions. */
export const ifDamaged = catching(isDamage);

/**
 * The vault was opened with the person's rights of now, and the session may still claim those of before. Whoever has
 * none to executions has none here.
 */
export const ifDenied = catching((code) => code === 'OFFLINE_PERMISSION_DENIED');

/** Why local work stopped when the day's download no longer offered its execution, or not as it was. */
const WORK_PACKAGE_CONFLICTS = [
  'WORK_PACKAGE_ASSIGNMENT_REMOVED',
  'WORK_PACKAGE_STATUS_CHANGED',
  'WORK_PACKAGE_LOCAL_CONFLICT',
] as const;

export type WorkPackageConflict = (typeof WORK_PACKAGE_CONFLICTS)[number];
/** For codes that may mean anything. */
export const WORK_PACKAGE_CONFLICT_CODES: readonly string[] = WORK_PACKAGE_CONFLICTS;

/** Only then may the worker give up what they did. */
export const isTerminalConflict = (state: LocalFirstState, code: string | null | undefined) =>
  state === 'CONFLITO' && isEndingCode(code);

const REPORTED_CODES =
  /^((DBFIRST|LOCALFIRST|WORK_PACKAGE|OFFLINE|START2|EXECUTION|RECONCILIATION|MEDIA|ILLUSTRATIONS?)_[A-Z\d_]{1,80}|NETWORK_UNAVAILABLE|VALIDATION_ERROR)$/;

/** For reports that leave the phone: a code may be the message of anything, and hold anything. */
export function sanitizeStoredErrorCode(code: unknown): string | null {
  if (code == null) return null;
  return isTextLike(code, REPORTED_CODES) ? code : 'UNCLASSIFIED_ERROR';
}
