/**
 * Chooses the next file to upload while requests fail. The oldest file goes first, also after an interruption. Only a
 * file that fails while others succeed gets a backoff, and lets the others pass.
 */
import { addRefusal, backoffAfter, isBackingOff, type RefusalHistory } from '../../refusals';

/** Milliseconds between two runs while nothing fails. */
const LOOK_INTERVAL = 3000;

interface Work {
  key: string;
}

export class UploadSchedule {
  /** Number of failures by file, since the server last responded. */
  private readonly failures = new Map<string, number>();
  /** Keys of the files that have failed in this run. */
  private failedNow: string[] = [];
  /** Number of consecutive runs that ended without a response. */
  private silentRuns = 0;
  /**
   * Backoff of files that failed while others succeeded. Never stored: a new page, or another tab, tries them at once.
   */
  private readonly resting = new Map<string, RefusalHistory>();
  /** Backoff of files that were uploaded completely, but not accepted. */
  private readonly untaken = new Map<string, RefusalHistory>();
  /**
   * Shared backoff while the server accepts no files: now and then one of them is sent to test that. Files that weren't
   * tried yet are sent all the same.
   */
  private noneTaken: RefusalHistory | undefined;

  constructor(private readonly now: () => number) {}

  /** `waiting` is sorted by age. */
  choose<Waiting extends Work>(waiting: readonly Waiting[]): Waiting | undefined {
    const failures = ({ key }: Work) => this.failures.get(key) ?? 0;
    const timesBlamed = ({ key }: Work) => this.resting.get(key)?.times ?? 0;
    // after a failure, another file shows whether the connection is to blame; each in turn, as some may fail because of
    // a bad connection, too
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

  /**
   * Returns whether another file may be tried at once. After a first failure the same file is tried again a moment
   * later, as any file can fail once.
   */
  noteSilence({ key }: Work, isTimeUp: boolean): boolean {
    const isFirst = this.failures.size === 0;
    const isKnownToFail = this.resting.has(key);
    if (isKnownToFail) this.blame(key);
    this.failures.set(key, (this.failures.get(key) ?? 0) + 1);
    this.failedNow.push(key);
    return this.failedNow.length === 1 && (!isFirst || isTimeUp || isKnownToFail);
  }

  /** Records that a file was uploaded completely, but not accepted. */
  noteUntaken({ key }: Work): void {
    this.untaken.set(key, addRefusal(this.untaken.get(key), this.now()));
    // a file that is sent during the shared backoff doesn't prolong it
    if (!this.restTogether()) this.noneTaken = addRefusal(this.noneTaken, this.now());
  }

  /** If a file is accepted after a refusal, the cause is gone: the other refused files are due at once. */
  noteTaken({ key }: Work): void {
    this.noneTaken = undefined;
    if (!this.untaken.delete(key)) return;
    for (const [other, failed] of this.untaken) this.untaken.set(other, { ...failed, last: 0 });
  }

  /** Returns the milliseconds until the next run. */
  endRun(): number {
    this.silentRuns = this.failedNow.length > 0 ? this.silentRuns + 1 : 0;
    this.failedNow = [];
    return this.silentRuns > 0 ? backoffAfter('silence', this.silentRuns) : LOOK_INTERVAL;
  }

  /** Called when the user wants the evidence sent now, or the connection has changed. */
  startAfresh(): void {
    this.resting.clear();
    this.silentRuns = 0;
    this.forgetUntaken();
  }

  /** Retries files that weren't accepted as soon as the connection allows, although each attempt costs data. */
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
