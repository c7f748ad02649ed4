/**
 * Photos and files that the phone's store has refused, as while its vault is closed, or not taken yet when the app goes out
 * of sight. Their bytes are laid down in places of their own, and stay there until the store holds them; the rest of the
 * work names them.
 */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { base64ToBytes, bytesToBase64 } from '../../../text/data/base64';
import type { RunnerDeps } from '../opened/runnerDeps';

interface FileName {
  questionId: string;
  kind: DraftFile['kind'];
}

/** By the id of the draft file, under which the phone's store will know it, too. */
export type RememberedFiles = Readonly<Record<string, FileName>>;

/** One that only the screen has. */
export interface WaitingFile extends FileName {
  file: File;
  /** The store is just taking it: nothing else need keep it. */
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
  /** What an earlier visit has left, until the form has it back. */
  private readonly awaited = new Map<string, FileName>();
  private recalling: Promise<boolean> | null = null;
  /** Ends with the copy that is just being made. */
  copying: Promise<void> | null = null;

  constructor(private readonly deps: Pick<RunnerDeps, 'executionId' | 'recoveryStore'>) {}

  /** Something would be lost with the app. */
  get hasFailed(): boolean {
    return [...this.copies.values()].includes('failed');
  }

  /** Names those that are laid down. The others follow one at a time, and `onSettled` is called after each. */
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

  /** An earlier visit has left them: `recall` hands them over. */
  expect(remembered: RememberedFiles): void {
    for (const [id, name] of Object.entries(remembered)) this.awaited.set(id, name);
  }

  /**
   * `take` puts them back into the form; whoever asks meanwhile waits for the same. Returns false when the phone was
   * locked in the middle: it is asked again then for those that are missing.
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
    // outdated by then, it goes by itself
    this.deps.recoveryStore.write(this.placeOf(id), null).catch(() => {});
  }

  private placeOf(id: string): string {
    return `${this.deps.executionId}/${id}`;
  }
}
