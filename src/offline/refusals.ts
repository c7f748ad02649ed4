/**
 * What a refusal means for work that waits on this phone, whichever road it takes to the server.
 *
 * No refusal is the last word on the work: the office mends the form, a right comes back, the grant is renewed. It
 * holds up just what it was about, never what stands beside or behind it. Until it is over it stands where the worker
 * looks, with the server's sentence, and the runs (`sendWaitingWork`) send the same again, ever more seldom. Only what
 * was filled on the `phone` road goes out strictly in the order of finishing, and waits for what was finished before it,
 * unless that has ended or can't be read any more. Behind a cancelled one that the server refuses, it waits until the
 * worker has discarded that.
 *
 * Two things alone are final: that the work itself has ended without this phone (finished elsewhere, cancelled,
 * deleted, given to somebody else), and the 409 of a single answer, which somebody else has changed meanwhile.
 *
 * | road | keeps the server's word in | knows that the work has ended by |
 * |---|---|---|
 * | `phone` | `localFirst/records/head.ts`: `error`, `error_sentence` | `isTerminalConflict` |
 * | `created` | `creation/creationRecords.ts`: `errorCode`, `errorMessage`, `refusedAnswers` | `isEndedElsewhere` |
 * | `server` | `outbox/outboxRecords.ts`: `last_error_code`, `last_error_message` | `isExecutionOver` |
 *
 * The send queue shows all three, with the ways on (`src/app/routine/sendQueue/queueEntries.ts`). Photos that travel by
 * themselves keep the word on each (`evidence/evidenceRecords.ts`: `refused`).
 */
import { normaliseError } from '../client/errors';
import { isFailureOfKind } from '../form/failureCodes';
import { errorCodeOf } from '../text/data/codedErrors';

export interface Refusal {
  /** `everything`: nobody has looked at the work, and whatever else this person sends now may well fare the same. */
  blocks: 'everything' | 'this';
  /** None without a response. */
  status?: number;
  code: string;
  /** The server's own, for people. */
  sentence: string;
}

/** The session or the grant is refused, or the server has no time: nobody has looked at the work. */
const UNREAD_STATUSES: readonly unknown[] = [401, 408, 412, 429, 502, 503, 504];

/** The server's own, or the phone's. Gateways refuse without one. */
export function failureCode(failure: unknown): string {
  const { status, code } = normaliseError(failure);
  return code || (status ? `HTTP_${status}` : errorCodeOf(failure));
}

export function refusalOf(failure: unknown): Refusal {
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

/** Deleted, or given to somebody else: then it may come back. Any other 403 or 404 says nothing about the work. */
export const EXECUTION_GONE = 'EXECUTION_NOT_FOUND';

export const isExecutionGone = (failure: unknown) => normaliseError(failure).code === EXECUTION_GONE;

/** What the server says of the work itself; null where nobody has looked at it, or where the next run settles it. */
export function refusalOfWork(failure: unknown): (Refusal & { status: number }) | null {
  const { status, ...refusal } = refusalOf(failure);
  // a photo's upload has created this answer meanwhile: the next run updates it
  const isSettledNext = refusal.code === 'ANSWER_EXISTS';
  return status === undefined || refusal.blocks === 'everything' || isSettledNext
    ? null
    : { ...refusal, status };
}

/**
 * Stands beside the server's word in the record of work that it has refused, and goes with it. It goes also when the
 * worker changes that work or wants it sent (`sendAgain`), and when a download brings its execution anew: whatever the
 * server has never refused, as far as the record says, goes out at once. Downloads bring no finished work, which the
 * phone already holds: there it is enough that the server lists it (`resetBackoffIfListed`).
 */
export interface RefusalHistory {
  /** In a row. */
  times: number;
  /** By the phone's clock. */
  last: number;
  /** The last one's, 0 without any. Missing in records of former versions, which may stem from a night of faults. */
  status?: number;
}

/** The server has failed by itself: nobody need mend anything in the work. */
const isFault = ({ status = 500 }: Pick<RefusalHistory, 'status'>) => status >= 500;

/**
 * When work that has failed is due again: it rests twice as long after each failure in a row. How long, in milliseconds,
 * depends on what has kept it, as a silence and a refusal don't end alike.
 */
const BACKOFFS = {
  /** Nobody has looked at it, and the line may be back at any moment. */
  silence: { first: 1000, longest: 60_000 },
  /**
   * Until somebody has mended something, each try costs the worker's data in vain. The first rest is a little shorter
   * than the time between two runs, so that the next one is not too early.
   */
  refusal: { first: 2 * 60_000, longest: 24 * 60 * 60_000 },
  /** What was finished after it waits for it. */
  refusedFinish: { first: 2 * 60_000, longest: 60 * 60_000 },
  /** In place of both after a fault of the server's own, which may be over at any moment. */
  fault: { first: 2 * 60_000, longest: 10 * 60_000 },
  /** The server has answered a file that went out whole, and not taken it: each try costs all of its size. */
  untakenFile: { first: 1000, longest: 60 * 60_000 },
};

type BackoffKind = keyof typeof BACKOFFS;

export function backoffAfter(kind: BackoffKind, times: number): number {
  const { first, longest } = BACKOFFS[kind];
  return Math.min(longest, first * 2 ** (times - 1));
}

export function isBackingOff(
  hindrance: BackoffKind,
  failed: RefusalHistory | undefined,
  now: number,
): boolean {
  if (!failed) return false;
  const rested = now - failed.last;
  // below zero, the phone's clock has been put back since
  return rested >= 0 && rested < backoffAfter(isFault(failed) ? 'fault' : hindrance, failed.times);
}

export function addRefusal(before: RefusalHistory | undefined, now: number, status = 0): RefusalHistory {
  // after a night of faults, what somebody has to mend is still asked for soon
  const isSameKind = before && isFault(before) === isFault({ status });
  return { times: isSameKind ? before.times + 1 : 1, last: now, status };
}

/** New work first, then what has waited longest for another try. */
export const compareByLastRefusal = (one?: RefusalHistory, other?: RefusalHistory) =>
  (one?.last ?? 0) - (other?.last ?? 0);

const REFUSALS_IN_A_ROW = 3;

/**
 * What is refused costs the worker's data each time it is sent. So it rests longer after each refusal; and when the
 * server refuses several in a row, the rest of the run sends only what is new. One for each run.
 */
export class RefusalBackoff {
  private inARow = 0;

  constructor(private readonly now: () => number) {}

  /** Only what is new is sent any more. */
  get isTripped(): boolean {
    return this.inARow >= REFUSALS_IN_A_ROW;
  }

  allows(refused: RefusalHistory | undefined): boolean {
    return !refused || (!this.isTripped && !this.isBackingOff(refused));
  }

  record(outcome: 'taken' | 'refused'): void {
    this.inARow = outcome === 'taken' ? 0 : this.inARow + 1;
  }

  /**
   * For many pieces that each cost a request. After three refusals in a row, the others that were due in this run count
   * as refused without being sent: they rest longer, too, and come first when that is over.
   */
  skip(refused: RefusalHistory): RefusalHistory {
    return this.isTripped && !this.isBackingOff(refused) ? { ...refused, times: refused.times + 1 } : refused;
  }

  private isBackingOff(refused: RefusalHistory): boolean {
    return isBackingOff('refusal', refused, this.now());
  }
}
