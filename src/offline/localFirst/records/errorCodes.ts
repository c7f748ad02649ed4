/** What the codes mean that executions on this phone fail with. */
import type { LocalFirstState } from '../../../form/localFirstState';
import { isTextLike } from '../../../text/data/records';

/** The server has ended the execution: nothing will ever be sent of it again. */
const TERMINAL_CODES: readonly unknown[] = [
  'LOCALFIRST_EXECUTION_CANCELLED',
  'LOCALFIRST_EXECUTION_REMOVED',
  'LOCALFIRST_EXECUTION_FINALIZED',
  'LOCALFIRST_EXECUTION_AWAITING_REVIEW',
  'LOCALFIRST_EXECUTION_REJECTED',
];

/** Only then may the worker give up what they did. */
export const isTerminalConflict = (state: LocalFirstState, code: string | null | undefined) =>
  state === 'CONFLITO' && TERMINAL_CODES.includes(code);

const REPORTED_CODES =
  /^((DBFIRST|LOCALFIRST|WORK_PACKAGE|OFFLINE|START2|EXECUTION|RECONCILIATION|MEDIA|ILLUSTRATIONS?)_[A-Z\d_]{1,80}|NETWORK_UNAVAILABLE|VALIDATION_ERROR)$/;

/** For reports that leave the phone: a code may be the message of anything, and hold anything. */
export function sanitizeStoredErrorCode(code: unknown): string | null {
  if (code == null) return null;
  return isTextLike(code, REPORTED_CODES) ? code : 'UNCLASSIFIED_ERROR';
}
