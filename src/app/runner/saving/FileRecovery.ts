/**
 * Copies photos and files that the vault has refused, as while it is closed, or has not stored yet when the app is
 * hidden. Each copy is a record of its own, until the vault has the file. The `RecoveryRecord` lists the copies.
 */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { base64ToBytes, bytesToBase64 } from '../../../text/data/base64';
import type { RunnerDeps } from '../opened/runnerDeps';

interface FileName {
  questionId: string;
  kind: DraftFile['kind'];
}

/** By the id of the draft file, which the vault uses, too. */
export type RememberedFiles = Readonly<Record<string, FileName>>;

/** A photo or file that only the screen holds. */
export interface WaitingFile extends FileName {
  file: File;
  /** Whether the vault is storing the file, so that it needs no copy. */
  isTaken: boolean;
}

interface Content {
  name: string;
  type: string;
  /** In base64. */
  bytes: string;
}

export class FileRecovery {
  private readonly copies = new Map<string, 'kept' | 'failed'>();
  /** Stored copies whose files are not back in the form yet. */
  private readonly awaited = new Map<string, FileName>();
  private recalling: Promise<boolean> | null = null;
  /** Resolves when the running copy is written. */
  copying: Promise<void> | null = null;

  constructor(private readonly deps: Pick<RunnerDeps, 'executionId' | 'recoveryStore'>) {}

  /** Whether a copy failed, so that its file would be lost if the app ended. */
  get hasFailed(): boolean {
    return [...this.copies.values()].includes('failed');
  }

  /** Copies files one at a time, and calls `onSettled` after each. Returns the files that have a copy already. */
  remember(waiting: ReadonlyMap<string, WaitingFile>, onSettled: () => void): RememberedFiles {
    for (const id of this.copies.keys()) if (!waiting.has(id) && !this.awaited.has(id)) this.forget(id);
    const next = [...waiting].find(([id, { isTaken }]) => !isTaken && !this.copies.has(id));
    if (next && !this.copying) {
      this.copying = this.keep(...next).finally(() => {
        this.copying = null;
      });
      void this.copying.then(onSettled);
    }
    const kept = [...waiting].filter(([id]) => this.hasCopy(id));
    const names = kept.map(([id, { questionId, kind }]) => [id, { questionId, kind }] as const);
    return Object.fromEntries([...this.awaited, ...names]);
  }

  hasCopy(id: string): boolean {
    return this.copies.get(id) === 'kept';
  }

  /** Registers stored copies, which `restoreFiles` then reads. */
  expect(remembered: RememberedFiles): void {
    for (const [id, name] of Object.entries(remembered)) this.awaited.set(id, name);
  }

  /**
   * Passes the copies to `take`, which puts the files back into the form; simultaneous calls share one run. Returns
   * false if the vault was closed meanwhile: the next call restores the rest.
   */
  recall(take: (questionId: string, file: DraftFile) => void): Promise<boolean> {
    this.recalling ??= this.recallNow(take)
      .then(
        () => true,
        () => false,
      )
      .finally(() => {
        this.recalling = null;
      });
    return this.recalling;
  }

  private async recallNow(take: (questionId: string, file: DraftFile) => void): Promise<void> {
    for (const [id, { questionId, kind }] of [...this.awaited]) {
      const [content] = (await this.deps.recoveryStore.read(this.placeOf(id))) as Content[];
      if (content) {
        const { name, type, bytes } = content;
        this.copies.set(id, 'kept');
        take(questionId, { id, kind, file: new File([base64ToBytes(bytes)], name, { type }) });
      }
      this.awaited.delete(id);
    }
  }

  private async keep(id: string, { file }: WaitingFile): Promise<void> {
    const { name, type } = file;
    try {
      const bytes = bytesToBase64(new Uint8Array(await file.arrayBuffer()));
      await this.deps.recoveryStore.write(this.placeOf(id), { name, type, bytes } satisfies Content);
      this.copies.set(id, 'kept');
    } catch {
      this.copies.set(id, 'failed');
    }
  }

  private forget(id: string): void {
    this.copies.delete(id);
    // if this fails, the copy expires by itself
    this.deps.recoveryStore.write(this.placeOf(id), null).catch(() => {});
  }

  private placeOf(id: string): string {
    return `${this.deps.executionId}/${id}`;
  }
}
