/**
 * What a refusal by the server means for work that waits on this phone, for all save strategies.
 *
 * Most refusals are temporary: an administrator corrects the form, a right is given back, the grant is renewed. A
 * refusal blocks only what it is about. Until it is over, the send queue shows it with the server's explanation, and
 * `sendWaitingWork` tries again with backoff. Only executions of the `phone` strategy are sent strictly in the order of
 * finishing: each waits for those before it, unless they have ended or can't be read any more. If the server refuses a
 * cancelled one, the next ones wait until the worker has discarded it.
 *
 * Only two refusals are final: the execution has ended elsewhere (finished, cancelled, deleted, given to another
 * worker), or another user has changed the same answer (409 for a single answer).
 *
 * | strategy | stores the refusal in | knows that the execution has ended by |
 * |---|---|---|
 * | `phone` | `localFirst/records/head.ts`: `error`, `error_sentence` | `isTerminalConflict` |
 * | `created` | `creation/creationRecords.ts`: `errorCode`, `errorMessage`, `refusedAnswers` | `isExecutionEndedElsewhere` |
 * | `server` | `outbox/outboxRecords.ts`: `last_error_code`, `last_error_message` | `isAnswerOfEndedExecution` |
 *
 * The send queue shows all three, with what the worker can do (`src/app/routine/sendQueue/queueEntries.ts`). Evidence
 * that is uploaded by itself has its own refusal (`evidence/evidenceRecords.ts`: `refused`).
 */
import { normaliseError } from '../client/errors';
import { isFailureOfKind } from '../form/failureCodes';
import { errorCodeOf } from '../text/data/codedErrors';

export interface Refusal {
  /**
   * `everything`: the server hasn't examined the work, and whatever else the user sends now would probably fail, too.
   */
  blocks: 'everything' | 'this';
  /** Missing if there was no response. */
  status?: number;
  code: string;
  /** The server's explanation for the user. */
  sentence: string;
}

/** Statuses with which the server hasn't examined the work, as it refused the session or grant, or was busy. */
const UNREAD_STATUSES: readonly unknown[] = [401, 408, 412, 429, 502, 503, 504];

/** Returns the code of the server or the phone. Gateways send none, so the status replaces it. */
export function failureCode(failure: unknown): string {
  const { status, code } = normaliseError(failure);
  return code || (status ? `HTTP_${status}` : errorCodeOf(failure));
}

export function toRefusal(failure: unknown): Refusal {
  const { status, message, isNetworkError } = normaliseError(failure);
  const isUnread =
    isNetworkError ||
    UNREAD_STATUSES.includes(status) ||
    isFailureOfKind(failure, 'vaultClosed', 'withoutConnection');
  return {
    blocks: isUnread ? 'everything' : 'this',
    status,
    code: failureCode(failure) || 'NETWORK_UNAVAILABLE',
    sentence: message,
  };
}

/**
 * The execution was deleted, or given to another worker, which can be undone. Any other 403 or 404 says nothing about
 * the work.
 */
export const EXECUTION_GONE = 'EXECUTION_NOT_FOUND';

export const isExecutionNotFoundError = (failure: unknown) => normaliseError(failure).code === EXECUTION_GONE;

/** Returns null if the server hasn't examined the work, or if the next run will succeed. */
export function getLastingRefusal(failure: unknown): (Refusal & { status: number }) | null {
  const { status, ...refusal } = toRefusal(failure);
  // the upload of a photo has just created this answer, and the next run updates it
  const isSettledNext = refusal.code === 'ANSWER_EXISTS';
  return status === undefined || refusal.blocks === 'everything' || isSettledNext
    ? null
    : { ...refusal, status };
}

/**
 * How often and when an item was refused, which determines its backoff. Removed, or reset so that the item is due at
 * once, when the item is accepted or changed, when the worker wants it sent (`retryAllUploadsNow`), and when its
 * execution is downloaded again or, if finished, is listed by the server (`resetBackoffOfListedExecutions`).
 */
export interface RefusalHistory {
  /** Number of consecutive refusals. */
  times: number;
  /** Time of the last refusal, by the phone's clock. */
  last: number;
  /**
   * Status of the last refusal, 0 without a response. Missing in records of former app versions, which count as faults
   * of the server.
   */
  status?: number;
}

/** Whether the server itself has failed, so that nothing in the work has to be corrected. */
const isServerFault = ({ status = 500 }: Pick<RefusalHistory, 'status'>) => status >= 500;

/**
 * Exponential backoff in milliseconds: the pause doubles after each consecutive failure. It depends on the cause, as
 * some are over sooner than others.
 */
const BACKOFFS = {
  /** There was no response, and the connection may be back at any moment. */
  silence: { first: 1000, longest: 60_000 },
  /**
   * Until the cause is corrected, each attempt only costs the worker's data. The first pause is a little shorter than
   * the time between two runs, so that the next run tries again.
   */
  refusal: { first: 2 * 60_000, longest: 24 * 60 * 60_000 },
  /** A refused finish is retried more often, as it blocks the executions that were finished after it. */
  refusedFinish: { first: 2 * 60_000, longest: 60 * 60_000 },
  /** Replaces `refusal` and `refusedFinish` if the server itself has failed, which may be over at any moment. */
  fault: { first: 2 * 60_000, longest: 10 * 60_000 },
  /** The server didn't accept a file that was uploaded completely, and each attempt sends all of it again. */
  untakenFile: { first: 1000, longest: 60 * 60_000 },
};

type BackoffKind = keyof typeof BACKOFFS;

export function backoffDuration(kind: BackoffKind, times: number): number {
  const { first, longest } = BACKOFFS[kind];
  return Math.min(longest, first * 2 ** (times - 1));
}

export function isBackingOff(kind: BackoffKind, failed: RefusalHistory | undefined, now: number): boolean {
  if (!failed) return false;
  const rested = now - failed.last;
  // negative if the phone's clock was set back since
  return rested >= 0 && rested < backoffDuration(isServerFault(failed) ? 'fault' : kind, failed.times);
}

export function addRefusal(before: RefusalHistory | undefined, now: number, status = 0): RefusalHistory {
  // starts to count again after faults of the server, so that the first real refusal is soon retried
  const isSameKind = before && isServerFault(before) === isServerFault({ status });
  return { times: isSameKind ? before.times + 1 : 1, last: now, status };
}

/** New work first, then the work that was refused longest ago. */
export const compareByLastRefusal = (one?: RefusalHistory, other?: RefusalHistory) =>
  (one?.last ?? 0) - (other?.last ?? 0);

const REFUSALS_IN_A_ROW = 3;

/**
 * Limits how often refused work is sent, as each attempt costs the worker's data. Each item has its own backoff; and
 * after several refusals in a row, the rest of the run sends only new work. Create one for each run.
 */
export class RefusalBackoff {
  private refusalsInARow = 0;

  constructor(private readonly now: () => number) {}

  get isRefusedWorkPaused(): boolean {
    return this.refusalsInARow >= REFUSALS_IN_A_ROW;
  }

  canSendNow(refused: RefusalHistory | undefined): boolean {
    return !refused || (!this.isRefusedWorkPaused && !this.isBackingOff(refused));
  }

  recordSendResult(outcome: 'taken' | 'refused'): void {
    this.refusalsInARow = outcome === 'taken' ? 0 : this.refusalsInARow + 1;
  }

  /**
   * After three refusals in a row, the other due items count as refused without being sent. Their backoff grows, too,
   * and they are sent first when it ends.
   */
  addRefusalIfSkipped(refused: RefusalHistory): RefusalHistory {
    return this.isRefusedWorkPaused && !this.isBackingOff(refused)
      ? { ...refused, times: refused.times + 1 }
      : refused;
  }

  private isBackingOff(refused: RefusalHistory): boolean {
    return isBackingOff('refusal', refused, this.now());
  }
}
