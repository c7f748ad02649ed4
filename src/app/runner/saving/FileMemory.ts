/**
 * Photos and files that the phone's store has not taken, as while its vault is closed. Their bytes are laid down once, in
 * places of their own, and the rest of the work names them.
 */
import type { DraftFile } from '../../../form/filling/answerDraft';
import { base64ToBytes, bytesToBase64 } from '../../../text/data/base64';
import type { RunnerWorld } from '../opened/runnerWorld';
import { isOnPhoneRoad } from '../state/runnerFacts';
import type { RunnerState } from '../state/runnerState';
import { isUnkept } from '../state/unsavedDrafts';

interface FileName {
  questionId: string;
  kind: DraftFile['kind'];
}

/** By the id of the draft file. */
export type RememberedFiles = Readonly<Record<string, FileName>>;

interface Content {
  name: string;
  type: string;
  /** In base64. */
  bytes: string;
}

export class FileMemory {
  private readonly files = new Map<string, 'underWay' | 'kept' | 'failed'>();
  /** What an earlier visit has left, until it is read. */
  private readonly awaited = new Map<string, FileName>();

  constructor(private readonly world: Pick<RunnerWorld, 'executionId' | 'entryMemory'>) {}

  /** Something would be lost with the app. */
  get hasFailed(): boolean {
    return [...this.files.values()].includes('failed');
  }

  /** Names those that are laid down; for the others `onSettled` is called when that is done. */
  remember(state: RunnerState, onSettled: () => void): RememberedFiles {
    const present = unkeptFiles(state);
    for (const id of this.files.keys()) if (!present.has(id)) this.forget(id);
    for (const [id, { file }] of present) {
      if (!this.files.has(id)) void this.keep(id, file).then(onSettled);
    }
    const kept = [...present].filter(([id]) => this.files.get(id) === 'kept');
    const names = kept.map(([id, { questionId, kind }]) => [id, { questionId, kind }] as const);
    return Object.fromEntries([...this.awaited, ...names]);
  }

  /** `take` puts them back into the form. */
  async recall(remembered: RememberedFiles, take: (questionId: string, file: DraftFile) => void) {
    for (const [id, name] of Object.entries(remembered)) this.awaited.set(id, name);
    for (const [id, { questionId, kind }] of Object.entries(remembered)) {
      const [content] = (await this.world.entryMemory.read(this.placeOf(id))) as Content[];
      if (content) {
        const { name, type, bytes } = content;
        this.files.set(id, 'kept');
        take(questionId, { id, kind, file: new File([base64ToBytes(bytes)], name, { type }) });
      }
      this.awaited.delete(id);
    }
  }

  private async keep(id: string, file: File): Promise<void> {
    this.files.set(id, 'underWay');
    const { name, type } = file;
    try {
      const bytes = bytesToBase64(new Uint8Array(await file.arrayBuffer()));
      await this.world.entryMemory.write(this.placeOf(id), { name, type, bytes } satisfies Content);
      this.files.set(id, 'kept');
    } catch {
      this.files.set(id, 'failed');
    }
  }

  private forget(id: string): void {
    this.files.delete(id);
    // outdated by then, it goes by itself
    this.world.entryMemory.write(this.placeOf(id), null).catch(() => {});
  }

  private placeOf(id: string): string {
    return `${this.world.executionId}/${id}`;
  }
}

/** Those of other roads have a queue that needs no vault, and photos that the phone knows of are with its camera. */
function unkeptFiles(state: RunnerState): Map<string, FileName & { file: File }> {
  const files = new Map<string, FileName & { file: File }>();
  if (!isOnPhoneRoad(state)) return files;
  const withCamera = state.media.captures.map(({ capture_name }) => capture_name);
  for (const [questionId, draft] of Object.entries(state.drafts)) {
    for (const picked of draft.files) {
      const { id, kind, file } = picked;
      const isWaiting = isUnkept(picked) && !withCamera.includes(file.name);
      if (isWaiting && file instanceof File) files.set(id, { questionId, kind, file });
    }
  }
  return files;
}
