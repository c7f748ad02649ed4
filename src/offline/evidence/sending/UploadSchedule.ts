/**
 * Chooses the next file to upload while requests fail. Keeps the order of sending, also after an interruption. Only two
 * kinds of files get a backoff, and let the others pass: those that fail while others succeed, and those that were
 * uploaded completely, but not accepted.
 */
import { addRefusal, backoffDuration, isBackingOff, type RefusalHistory } from '../../refusals';

/** Milliseconds between two runs while nothing fails. */
const RUN_INTERVAL = 3000;

interface QueuedFile {
  key: string;
}

export class UploadSchedule {
  /** Number of failures by file, since the server last responded. */
  private readonly failures = new Map<string, number>();
  /** Keys of the files that have failed in this run. */
  private failedInRun: string[] = [];
  /** Number of consecutive runs that ended without a response. */
  private runsWithoutResponse = 0;
  /**
   * Backoff of files that failed while others succeeded. Not stored, so a new page or another tab tries them at once.
   */
  private readonly failingFiles = new Map<string, RefusalHistory>();
  /** Backoff of files that were uploaded completely, but not accepted. */
  private readonly unacceptedFiles = new Map<string, RefusalHistory>();
  /**
   * Backoff of all unaccepted files together. Each time it ends, one of them is sent to test the server. Files that
   * weren't tried yet don't wait for it.
   */
  private sharedBackoff: RefusalHistory | undefined;

  constructor(private readonly now: () => number) {}

  /** `waiting` is in the order of sending. */
  chooseNextFile<Waiting extends QueuedFile>(waiting: readonly Waiting[]): Waiting | undefined {
    const failures = ({ key }: QueuedFile) => this.failures.get(key) ?? 0;
    const timesBlamed = ({ key }: QueuedFile) => this.failingFiles.get(key)?.times ?? 0;
    // after a failure, another file is tried to test the connection, the one with the fewest failures first
    const isTrial = this.failedInRun.length > 0;
    const isHeld = !isTrial && this.isSharedBackoffActive();
    return waiting
      .filter((work) => !this.failedInRun.includes(work.key) && !this.isFileBackingOff(work))
      .filter(({ key }) => !isHeld || !this.unacceptedFiles.has(key))
      .toSorted(
        (one, other) =>
          timesBlamed(one) - timesBlamed(other) || (isTrial ? failures(one) - failures(other) : 0),
      )[0];
  }

  recordServerResponse({ key }: QueuedFile): void {
    for (const failed of this.failedInRun) this.recordFileFailure(failed);
    this.failedInRun = [];
    this.failures.clear();
    this.runsWithoutResponse = 0;
    this.failingFiles.delete(key);
  }

  /**
   * Returns whether another file may be tried at once. Not after a first failure: any file can fail once, so the same
   * one is tried again a moment later.
   */
  recordMissingResponse({ key }: QueuedFile, isTimeUp: boolean): boolean {
    const isFirst = this.failures.size === 0;
    const isKnownToFail = this.failingFiles.has(key);
    if (isKnownToFail) this.recordFileFailure(key);
    this.failures.set(key, (this.failures.get(key) ?? 0) + 1);
    this.failedInRun.push(key);
    return this.failedInRun.length === 1 && (!isFirst || isTimeUp || isKnownToFail);
  }

  recordUnacceptedFile({ key }: QueuedFile): void {
    this.unacceptedFiles.set(key, addRefusal(this.unacceptedFiles.get(key), this.now()));
    // a file that is sent during the shared backoff doesn't prolong it
    if (!this.isSharedBackoffActive()) this.sharedBackoff = addRefusal(this.sharedBackoff, this.now());
  }

  /** If a file is accepted after a refusal, the cause is gone, so the other refused files are due at once. */
  recordAcceptedFile({ key }: QueuedFile): void {
    this.sharedBackoff = undefined;
    if (!this.unacceptedFiles.delete(key)) return;
    for (const [other, failed] of this.unacceptedFiles)
      this.unacceptedFiles.set(other, { ...failed, last: 0 });
  }

  /** Returns the milliseconds until the next run. */
  endUploadRunAndGetPause(): number {
    this.runsWithoutResponse = this.failedInRun.length > 0 ? this.runsWithoutResponse + 1 : 0;
    this.failedInRun = [];
    return this.runsWithoutResponse > 0 ? backoffDuration('silence', this.runsWithoutResponse) : RUN_INTERVAL;
  }

  /** Called when the user wants the evidence sent now, or the connection has changed. */
  resetAllBackoffs(): void {
    this.failingFiles.clear();
    this.runsWithoutResponse = 0;
    this.resetUnacceptedFileBackoffs();
  }

  /** Ends the backoff of files that weren't accepted, although each attempt costs data. */
  resetUnacceptedFileBackoffs(): void {
    this.unacceptedFiles.clear();
    this.sharedBackoff = undefined;
  }

  private isSharedBackoffActive(): boolean {
    return isBackingOff('untakenFile', this.sharedBackoff, this.now());
  }

  private recordFileFailure(key: string): void {
    this.failingFiles.set(key, addRefusal(this.failingFiles.get(key), this.now()));
  }

  private isFileBackingOff({ key }: QueuedFile): boolean {
    const now = this.now();
    return (
      isBackingOff('silence', this.failingFiles.get(key), now) ||
      isBackingOff('untakenFile', this.unacceptedFiles.get(key), now)
    );
  }
}
