/** Keeps what was entered in an open form and not saved yet, as the app may end at any time. */
import type { RunnerDeps } from '../opened/runnerDeps';
import { signatureSaveKey } from '../state/runnerState';
import type { UnsavedEntries } from '../state/unsavedEntries';
import { FileRecovery, type RecoverableFiles } from './FileRecovery';

export interface RecoveryRecord extends UnsavedEntries {
  /** Signature images in base64, by question id. */
  signatures: Record<string, string>;
  /** Missing in records of former versions of the app. */
  files?: RecoverableFiles;
}

const isEmptyRecoveryRecord = ({ entries, signatures, files, ending }: RecoveryRecord) =>
  !ending && Object.keys({ ...entries, ...signatures, ...files }).length === 0;

/** Merges two records; for each question, the later entry wins. */
const mergeRecoveryRecords = (earlier: RecoveryRecord, later: RecoveryRecord): RecoveryRecord => ({
  entries: { ...earlier.entries, ...later.entries },
  signatures: { ...earlier.signatures, ...later.signatures },
  files: { ...earlier.files, ...later.files },
  ending: later.ending ?? earlier.ending,
});

/** Returns the record without the entries that have one of these keys. The keys are the same as in `Saves`. */
export function withoutRecoveryEntries(record: RecoveryRecord, keys: ReadonlySet<string>): RecoveryRecord {
  const others = <Value>(values: Record<string, Value>, keyOf = (id: string) => id) =>
    Object.fromEntries(Object.entries(values).filter(([id]) => !keys.has(keyOf(id))));
  return {
    ...record,
    entries: others(record.entries),
    signatures: others(record.signatures, signatureSaveKey),
  };
}

export class DraftRecovery {
  readonly files: FileRecovery;
  /**
   * Keys of entries that were saved before the recovery record was read. Their older versions in the record are
   * ignored.
   */
  readonly newerKeys = new Set<string>();
  private runningRestore: Promise<boolean> | null = null;
  /** Set when the execution has ended, so that nothing more is stored. */
  isDiscarded = false;
  private lastWritten = 'null';
  private isSafe = Promise.resolve(true);

  constructor(private readonly deps: Pick<RunnerDeps, 'executionId' | 'recoveryStore'>) {
    this.files = new FileRecovery(deps);
  }

  /**
   * Reads the stored entries once, and passes them to `applyEntries`. Returns false while the vault is closed: call it
   * again then. Until the entries are read, new ones don't overwrite them.
   */
  restoreStoredEntries(applyEntries: (work: RecoveryRecord) => void): Promise<boolean> {
    this.runningRestore ??= this.readAndApplyStoredEntries(applyEntries).then((isRead) => {
      if (!isRead) this.runningRestore = null;
      return isRead;
    });
    return this.runningRestore;
  }

  private async readAndApplyStoredEntries(applyEntries: (work: RecoveryRecord) => void): Promise<boolean> {
    const { recoveryStore, executionId } = this.deps;
    const [read] = await Promise.allSettled([recoveryStore.read(executionId)]);
    if (read.status === 'rejected') return false;
    // the entries were discarded during the read, or nothing was stored
    if (this.isDiscarded || read.value.length === 0) return true;
    // forces the next `storeRecoveryRecord` to write the restored entries
    this.lastWritten = '';
    applyEntries((read.value as RecoveryRecord[]).reduce(mergeRecoveryRecords));
    return true;
  }

  /**
   * Returns whether the entries survive the end of the app. In a browser, they are lost with the tab. For files, see
   * `hasFailedFileCopies`.
   */
  storeRecoveryRecord(record: RecoveryRecord): Promise<boolean> {
    const kept = isEmptyRecoveryRecord(record) ? null : record;
    const text = JSON.stringify(kept);
    if (!this.isDiscarded && text !== this.lastWritten) {
      this.lastWritten = text;
      const { recoveryStore, executionId } = this.deps;
      this.isSafe = recoveryStore.write(executionId, kept).catch(() => {
        // the disk is full, or the browser forbids storage: the next call writes all entries again
        this.lastWritten = '';
        return false;
      });
    }
    return this.isSafe;
  }

  /** Deletes the stored record, and stores no more. */
  discardRecoveryRecord(): void {
    if (this.isDiscarded) return;
    this.isDiscarded = true;
    const { recoveryStore, executionId } = this.deps;
    // if this fails, the record expires by itself
    recoveryStore.forget(executionId).catch(() => {});
  }
}
