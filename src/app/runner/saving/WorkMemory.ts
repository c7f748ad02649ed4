/** What an open form has entered and not stored, kept beside it on this device: the app may end at any time. */
import type { RunnerWorld } from '../opened/runnerWorld';
import type { UnstoredWork } from '../state/unstoredWork';

export interface RememberedWork extends UnstoredWork {
  /** By question, in base64. */
  signatures: Record<string, string>;
}

const isNothing = ({ entries, signatures, ending }: RememberedWork) =>
  !ending && Object.keys({ ...entries, ...signatures }).length === 0;

export class WorkMemory {
  private phase: 'unread' | 'reading' | 'read' | 'over' = 'unread';
  private written = 'null';

  constructor(private readonly world: Pick<RunnerWorld, 'executionId' | 'entryMemory'>) {}

  /**
   * What an earlier visit has left, for whoever asks first; null without any. A phone that is locked is asked again:
   * until it has answered, nothing is written.
   */
  async recall(): Promise<RememberedWork | null> {
    if (this.phase !== 'unread') return null;
    this.phase = 'reading';
    const { entryMemory, executionId } = this.world;
    const [read] = await Promise.allSettled([entryMemory.read(executionId)]);
    // forgotten meanwhile
    if (this.phase !== 'reading') return null;
    this.phase = read.status === 'fulfilled' ? 'read' : 'unread';
    if (read.status === 'rejected' || !read.value) return null;
    this.written = JSON.stringify(read.value);
    return read.value as RememberedWork;
  }

  keep(work: RememberedWork): void {
    const kept = isNothing(work) ? null : work;
    const text = JSON.stringify(kept);
    if (this.phase !== 'read' || text === this.written) return;
    this.written = text;
    this.write(kept);
  }

  /** Answers whether the work is safe on this device: a browser forgets it with the tab, a locked phone with the app. */
  async keepSafe(work: RememberedWork): Promise<boolean> {
    if (this.phase !== 'read') return false;
    const { entryMemory, executionId } = this.world;
    const kept = isNothing(work) ? null : work;
    this.written = JSON.stringify(kept);
    return entryMemory.write(executionId, kept).catch(() => false);
  }

  /** The execution is finished or cancelled. */
  get isOver(): boolean {
    return this.phase === 'over';
  }

  /** Nothing that still comes is kept either. */
  forget(): void {
    if (this.phase === 'over') return;
    this.phase = 'over';
    this.write(null);
  }

  private write(work: RememberedWork | null): void {
    const { entryMemory, executionId } = this.world;
    entryMemory.write(executionId, work).catch(() => {
      // a full disk, or a browser that forbids storage: everything is still on the screen, and is tried again
      this.written = '';
    });
  }
}
