/**
 * Keeps copies of photos and files that the vault hasn't stored, as it was closed or the app is being hidden. Each copy
 * is a record of its own, and is deleted once the vault has the file. The `RecoveryRecord` lists the copies.
 */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { base64ToBytes, bytesToBase64 } from '../../../text/data/base64';
import type { RunnerDeps } from '../opened/runnerDeps';

interface FileOrigin {
  questionId: string;
  kind: DraftFile['kind'];
}

/** Files that have a copy, by the id of the draft file. */
export type RecoverableFiles = Readonly<Record<string, FileOrigin>>;

/** A photo or file that only the screen holds. */
export interface UnsavedFile extends FileOrigin {
  file: File;
  /** Whether the vault is storing the file, so that it needs no copy. */
  isBeingStored: boolean;
}

interface FileContent {
  name: string;
  type: string;
  /** In base64. */
  bytes: string;
}

export class FileRecovery {
  private readonly copies = new Map<string, 'kept' | 'failed'>();
  /** Files that were copied before the form was opened, and aren't back in the form yet. */
  private readonly unrestored = new Map<string, FileOrigin>();
  private runningRestore: Promise<boolean> | null = null;
  /** Resolves when the file that is being copied is stored. */
  runningCopy: Promise<void> | null = null;

  constructor(private readonly deps: Pick<RunnerDeps, 'executionId' | 'recoveryStore'>) {}

  /** Whether a file could not be copied, and would be lost if the app ended. */
  get hasFailedFileCopies(): boolean {
    return [...this.copies.values()].includes('failed');
  }

  /**
   * Copies the next file, then calls `onSettled` so that the caller can call again. Returns the files that already have
   * a copy.
   */
  copyFilesForRecovery(waiting: ReadonlyMap<string, UnsavedFile>, onSettled: () => void): RecoverableFiles {
    for (const id of this.copies.keys())
      if (!waiting.has(id) && !this.unrestored.has(id)) this.deleteFileCopy(id);
    const next = [...waiting].find(([id, { isBeingStored }]) => !isBeingStored && !this.copies.has(id));
    if (next && !this.runningCopy) {
      this.runningCopy = this.storeFileCopy(...next).finally(() => {
        this.runningCopy = null;
      });
      void this.runningCopy.then(onSettled);
    }
    const kept = [...waiting].filter(([id]) => this.hasRecoveryCopy(id));
    const names = kept.map(([id, { questionId, kind }]) => [id, { questionId, kind }] as const);
    return Object.fromEntries([...this.unrestored, ...names]);
  }

  hasRecoveryCopy(id: string): boolean {
    return this.copies.get(id) === 'kept';
  }

  /** Registers stored copies, which `restoreFiles` then reads. */
  addFilesToRestore(remembered: RecoverableFiles): void {
    for (const [id, name] of Object.entries(remembered)) this.unrestored.set(id, name);
  }

  /**
   * Reads the copies and puts the files back into the form with `addToForm`; simultaneous calls share one run. Returns
   * false if the vault was closed meanwhile. The next call then restores the rest.
   */
  restoreFiles(addToForm: (questionId: string, file: DraftFile) => void): Promise<boolean> {
    this.runningRestore ??= this.restoreFileCopies(addToForm)
      .then(
        () => true,
        () => false,
      )
      .finally(() => {
        this.runningRestore = null;
      });
    return this.runningRestore;
  }

  private async restoreFileCopies(addToForm: (questionId: string, file: DraftFile) => void): Promise<void> {
    for (const [id, { questionId, kind }] of [...this.unrestored]) {
      const [content] = (await this.deps.recoveryStore.read(this.fileCopyKey(id))) as FileContent[];
      if (content) {
        const { name, type, bytes } = content;
        this.copies.set(id, 'kept');
        addToForm(questionId, { id, kind, file: new File([base64ToBytes(bytes)], name, { type }) });
      }
      this.unrestored.delete(id);
    }
  }

  private async storeFileCopy(id: string, { file }: UnsavedFile): Promise<void> {
    const { name, type } = file;
    try {
      const bytes = bytesToBase64(new Uint8Array(await file.arrayBuffer()));
      await this.deps.recoveryStore.write(this.fileCopyKey(id), {
        name,
        type,
        bytes,
      } satisfies FileContent);
      this.copies.set(id, 'kept');
    } catch {
      this.copies.set(id, 'failed');
    }
  }

  private deleteFileCopy(id: string): void {
    this.copies.delete(id);
    // if this fails, the copy expires by itself
    this.deps.recoveryStore.write(this.fileCopyKey(id), null).catch(() => {});
  }

  private fileCopyKey(id: string): string {
    return `${this.deps.executionId}/${id}`;
  }
}
