import { localFirstErrorCode } from '../src/offline/localFirst/runner/queueSync';

/** What is wrong with the program, as opposed to a mishap of the day. */
export class Fault extends Error {}

/** The app was killed: whatever it was doing has no end. */
export class Killed extends Error {}

/** What a worker may be told on a bad day. Anything else would be told on a good one, too. */
const MISHAPS = [
  // the line and the server
  /^(ERR_NETWORK|ACCESS_TOKEN_INVALID|NETWORK_UNAVAILABLE|UNAVAILABLE|TOO_MANY_REQUESTS|OFFLINE_GRANT_INVALID|WORK_PACKAGE_CHANGED_RESTART)$/,
  // the vault
  /^OFFLINE_(CONTEXT_CHANGED|TRANSACTION_CLOSED|SCOPE_LOCKED|AUTHORIZATION_\w+|SERVER_AUTHORIZATION_UNAVAILABLE)$/,
  // the office has changed its mind, or the worker has begun it at a desk
  /^LOCALFIRST_(EXECUTION_\w+|PREPARATION_INVALIDATED|NOT_EDITABLE|NOT_PREPARED)$/,
  // something is on its way, or has arrived
  /^(DBFIRST_DRAFT_MEDIA_REPLAY_PENDING|LOCALFIRST_(DISCARD_BUSY|MEDIA_ALREADY_SYNCED))$/,
];

/** Returns the mishap in one word; a fault is thrown on. */
export function mishapIn(failure: unknown): string {
  if (failure instanceof Killed) return 'killed';
  if (failure instanceof Fault) throw failure;
  return mishapNamed(localFirstErrorCode(failure), failure);
}

export function mishapNamed(code: string, cause?: unknown): string {
  if (MISHAPS.some((known) => known.test(code))) return code;
  throw new Fault(`Nobody should ever be told "${code}".`, { cause });
}
