import { localFirstErrorCode } from '../src/offline/localFirst/runner/queueSync';

/** A fault of the program, as opposed to a simulated failure such as a lost connection. */
export class UnexpectedFailure extends Error {}

export class AppKilled extends Error {}

/** Error codes that simulated failures may cause. Any other code is a fault of the program. */
const EXPECTED_CODES = [
  // connection and server
  /^(ERR_NETWORK|ACCESS_TOKEN_INVALID|NETWORK_UNAVAILABLE|UNAVAILABLE|TOO_MANY_REQUESTS|OFFLINE_GRANT_INVALID|WORK_PACKAGE_CHANGED_RESTART)$/,
  // vault closed, or not authorised
  /^OFFLINE_(CONTEXT_CHANGED|TRANSACTION_CLOSED|SCOPE_LOCKED|AUTHORIZATION_\w+|SERVER_AUTHORIZATION_UNAVAILABLE)$/,
  // vault closed while the phone looked for the images of a form; the next download looks again
  /^WORK_PACKAGE_PREPARATION_PARTIAL$/,
  // changed by a planner, or begun in a browser
  /^LOCALFIRST_(EXECUTION_\w+|PREPARATION_INVALIDATED|NOT_EDITABLE|NOT_PREPARED)$/,
  // upload in progress, or already done
  /^(DBFIRST_DRAFT_MEDIA_REPLAY_PENDING|LOCALFIRST_(DISCARD_BUSY|MEDIA_ALREADY_SYNCED))$/,
];

/** Returns the error code of an expected failure, and throws any other failure. */
export function expectedFailureCode(failure: unknown): string {
  if (failure instanceof AppKilled) return 'killed';
  if (failure instanceof UnexpectedFailure) throw failure;
  return assertExpectedCode(localFirstErrorCode(failure), failure);
}

export function assertExpectedCode(code: string, cause?: unknown): string {
  if (EXPECTED_CODES.some((known) => known.test(code))) return code;
  throw new UnexpectedFailure(`Nobody should ever be told "${code}".`, { cause });
}
