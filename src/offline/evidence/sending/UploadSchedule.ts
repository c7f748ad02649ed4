/**
 * Whose turn it is while the server is silent, or takes no files. What was taken first goes first, also after an
 * interruption. Only a file that fails while others get through is itself to blame: it rests, and lets all others pass.
 */
import { addRefusal, backoffAfter, isBackingOff, type RefusalHistory } from '../../refusals';

/** Milliseconds between two looks while all is well. */
const LOOK_INTERVAL = 3000;

interface Work {
  key: string;
}

export class UploadSchedule {
  /** What has failed since anything got through, with how often. */
  private readonly failures = new Map<string, number>();
  /** Those of them that have failed in the present run. */
  private failedNow: string[] = [];
  /** Runs in a row in which nothing got through. */
  private silentRuns = 0;
  /** Those to blame. It is never stored: on a new page, or in another tab, they are as good as new. */
  private readonly resting = new Map<string, RefusalHistory>();
  /** Files that the server has answered, and not taken. */
  private readonly untaken = new Map<string, RefusalHistory>();
  /**
   * While it takes none, they rest together: one goes out now and then, and finds out for all when that is over. What hasn't
   * been tried yet goes out all the same.
   */
  private noneTaken: RefusalHistory | undefined;

  constructor(private readonly now: () => number) {}

  /** Of those that wait, in their order. */
  choose<Waiting extends Work>(waiting: readonly Waiting[]): Waiting | undefined {
    const failures = ({ key }: Work) => this.failures.get(key) ?? 0;
    const timesBlamed = ({ key }: Work) => this.resting.get(key)?.times ?? 0;
    // after a failure another one shows whether the line is to blame, by turns: it may be a bad one, too
    const isTrial = this.failedNow.length > 0;
    const isHeld = !isTrial && this.restTogether();
    return waiting
      .filter((work) => !this.failedNow.includes(work.key) && !this.isResting(work))
      .filter(({ key }) => !isHeld || !this.untaken.has(key))
      .toSorted(
        (one, other) =>
          timesBlamed(one) - timesBlamed(other) || (isTrial ? failures(one) - failures(other) : 0),
      )[0];
  }

  noteResponse({ key }: Work): void {
    for (const failed of this.failedNow) this.blame(failed);
    this.failedNow = [];
    this.failures.clear();
    this.silentRuns = 0;
    this.resting.delete(key);
  }

  /** Whether another one may try at once. A first failure can happen to anybody: after a moment, the same tries again. */
  noteSilence({ key }: Work, isTimeUp: boolean): boolean {
    const isFirst = this.failures.size === 0;
    const isKnownToFail = this.resting.has(key);
    if (isKnownToFail) this.blame(key);
    this.failures.set(key, (this.failures.get(key) ?? 0) + 1);
    this.failedNow.push(key);
    return this.failedNow.length === 1 && (!isFirst || isTimeUp || isKnownToFail);
  }

  /** It has gone out whole, in vain. */
  noteUntaken({ key }: Work): void {
    this.untaken.set(key, addRefusal(this.untaken.get(key), this.now()));
    // what goes out meanwhile makes the others wait no longer
    if (!this.restTogether()) this.noneTaken = addRefusal(this.noneTaken, this.now());
  }

  /** What had kept one of them is over: the others needn't rest any longer. */
  noteTaken({ key }: Work): void {
    this.noneTaken = undefined;
    if (!this.untaken.delete(key)) return;
    for (const [other, failed] of this.untaken) this.untaken.set(other, { ...failed, last: 0 });
  }

  /** Milliseconds until the next run. */
  endRun(): number {
    this.silentRuns = this.failedNow.length > 0 ? this.silentRuns + 1 : 0;
    this.failedNow = [];
    return this.silentRuns > 0 ? backoffAfter('silence', this.silentRuns) : LOOK_INTERVAL;
  }

  /** Somebody wants it sent now, or the line is another one. */
  startAfresh(): void {
    this.resting.clear();
    this.silentRuns = 0;
    this.forgetUntaken();
  }

  /** Whatever it costs to send them again: the line alone decides when they are due. */
  forgetUntaken(): void {
    this.untaken.clear();
    this.noneTaken = undefined;
  }

  private restTogether(): boolean {
    return isBackingOff('untakenFile', this.noneTaken, this.now());
  }

  private blame(key: string): void {
    this.resting.set(key, addRefusal(this.resting.get(key), this.now()));
  }

  private isResting({ key }: Work): boolean {
    const now = this.now();
    return (
      isBackingOff('silence', this.resting.get(key), now) ||
      isBackingOff('untakenFile', this.untaken.get(key), now)
    );
  }
}
