/** What an open form has entered and not stored, kept beside it on this device: the app may end at any time. */
import type { RunnerDeps } from '../opened/runnerDeps';
import { signatureKey } from '../state/runnerState';
import type { UnstoredWork } from '../state/unstoredWork';
import { FileRecovery, type RememberedFiles } from './FileRecovery';

export interface RememberedWork extends UnstoredWork {
  /** By question, in base64. */
  signatures: Record<string, string>;
  /** Missing in what former versions of the app remember. */
  files?: RememberedFiles;
}

const isNothing = ({ entries, signatures, files, ending }: RememberedWork) =>
  !ending && Object.keys({ ...entries, ...signatures, ...files }).length === 0;

/** The newer entry to a question wins. */
const together = (earlier: RememberedWork, later: RememberedWork): RememberedWork => ({
  entries: { ...earlier.entries, ...later.entries },
  signatures: { ...earlier.signatures, ...later.signatures },
  files: { ...earlier.files, ...later.files },
  ending: later.ending ?? earlier.ending,
});

/** `keys` as the saves are called. */
export function withoutKeys(work: RememberedWork, keys: ReadonlySet<string>): RememberedWork {
  const others = <Value>(values: Record<string, Value>, keyOf = (id: string) => id) =>
    Object.fromEntries(Object.entries(values).filter(([id]) => !keys.has(keyOf(id))));
  return { ...work, entries: others(work.entries), signatures: others(work.signatures, signatureKey) };
}

export class DraftRecovery {
  readonly files: FileRecovery;
  /** Newer than what earlier visits have left, for the time that a locked phone can't be read. */
  readonly enteredSince = new Set<string>();
  private recalling: Promise<boolean> | null = null;
  /** The execution is finished or cancelled. */
  isOver = false;
  private written = 'null';
  private isSafe = Promise.resolve(true);

  constructor(private readonly deps: Pick<RunnerDeps, 'executionId' | 'recoveryStore'>) {
    this.files = new FileRecovery(deps);
  }

  /**
   * Hands over what earlier visits have left, once; whoever asks meanwhile waits for the same. Returns false while the
   * phone is locked: it is asked again then, and what is kept lies beside that.
   */
  recall(take: (work: RememberedWork) => void): Promise<boolean> {
    this.recalling ??= this.recallNow(take).then((isRead) => {
      if (!isRead) this.recalling = null;
      return isRead;
    });
    return this.recalling;
  }

  private async recallNow(take: (work: RememberedWork) => void): Promise<boolean> {
    const { recoveryStore, executionId } = this.deps;
    const [read] = await Promise.allSettled([recoveryStore.read(executionId)]);
    if (read.status === 'rejected') return false;
    // forgotten meanwhile, or never anything
    if (this.isOver || read.value.length === 0) return true;
    // what the form takes up of it is written anew
    this.written = '';
    take((read.value as RememberedWork[]).reduce(together));
    return true;
  }

  /** Returns whether the work is safe on this device: a browser forgets it with the tab. Of files, `files` knows that. */
  keep(work: RememberedWork): Promise<boolean> {
    const kept = isNothing(work) ? null : work;
    const text = JSON.stringify(kept);
    if (!this.isOver && text !== this.written) {
      this.written = text;
      const { recoveryStore, executionId } = this.deps;
      this.isSafe = recoveryStore.write(executionId, kept).catch(() => {
        // a full disk, or a browser that forbids storage: everything is still on the screen, and is tried again
        this.written = '';
        return false;
      });
    }
    return this.isSafe;
  }

  /** Nothing that still comes is kept either. */
  forget(): void {
    if (this.isOver) return;
    this.isOver = true;
    const { recoveryStore, executionId } = this.deps;
    // outdated by then, it goes by itself
    recoveryStore.forget(executionId).catch(() => {});
  }
}
