import { localFirstErrorCode } from '../src/offline/localFirst/runner/queueSync';

/** A fault of the program, as opposed to a simulated failure such as a lost connection. */
export class Fault extends Error {}

export class Killed extends Error {}

/** Error codes that simulated failures may cause. Any other code is a fault of the program. */
const MISHAPS = [
  // connection and server
  /^(ERR_NETWORK|ACCESS_TOKEN_INVALID|NETWORK_UNAVAILABLE|UNAVAILABLE|TOO_MANY_REQUESTS|OFFLINE_GRANT_INVALID|WORK_PACKAGE_CHANGED_RESTART)$/,
  // vault closed, or not authorised
  /^OFFLINE_(CONTEXT_CHANGED|TRANSACTION_CLOSED|SCOPE_LOCKED|AUTHORIZATION_\w+|SERVER_AUTHORIZATION_UNAVAILABLE)$/,
  // changed by a planner, or begun in a browser
  /^LOCALFIRST_(EXECUTION_\w+|PREPARATION_INVALIDATED|NOT_EDITABLE|NOT_PREPARED)$/,
  // upload in progress, or already done
  /^(DBFIRST_DRAFT_MEDIA_REPLAY_PENDING|LOCALFIRST_(DISCARD_BUSY|MEDIA_ALREADY_SYNCED))$/,
];

/** Returns the error code of an expected failure, and throws any other failure. */
export function mishapIn(failure: unknown): string {
  if (failure instanceof Killed) return 'killed';
  if (failure instanceof Fault) throw failure;
  return mishapNamed(localFirstErrorCode(failure), failure);
}

export function mishapNamed(code: string, cause?: unknown): string {
  if (MISHAPS.some((known) => known.test(code))) return code;
  throw new Fault(`Nobody should ever be told "${code}".`, { cause });
}
