/**
 * Brings every photo, file and signature into safety as soon as it exists: into the phone's store for executions that
 * are filled on it, into the upload queue for all others. Until then it stands in the draft, with a way to try again.
 */
import { errorText } from '../../../client/errors';
import { KeyedTasks } from '../../../client/keyedTasks';
import { mediaSaveErrorText } from '../../../form/fileChecks';
import type { DraftFile } from '../../../form/filling/answerDraft';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import { discardSessionCameraCaptureIfOwned } from '../../../offline/vault/nativeMediaBridge';
import type { AnswerSaving, SavingContext } from '../saving/answerSaving';
import type { WaitingFile } from '../saving/FileMemory';
import { failureSentence } from '../saving/failureSentence';
import { isLocked } from '../saving/lockedVault';
import { START_LOCATION_NEEDED } from '../start/StartGate';
import { isEditable, isOnPhoneRoad } from '../state/runnerFacts';
import { questionsIn } from '../state/runnerState';
import { draftOf, isUnkept } from '../state/unsavedDrafts';
import type { PhoneMedia } from './PhoneMedia';
import { keepFileOnPhone, registerCapture } from './phoneFiles';
import { queueDraftFile } from './queuedFiles';

type PickedFile = DraftFile & { file: File };

const isPicked = (file: DraftFile): file is PickedFile => file.file instanceof File && isUnkept(file);

export interface MediaContext extends SavingContext {
  saving: AnswerSaving;
  phoneMedia: PhoneMedia;
}

/** Files that are stored together: whoever has refused the screen lock for one isn't asked again for the next. */
interface Batch {
  lockRefusal?: unknown;
}

export class MediaKeeping {
  /** Files that are being stored, by the id of the draft file. */
  private readonly keeping = new Map<string, Promise<void>>();
  private readonly phoneTurns = new KeyedTasks();

  constructor(private readonly context: MediaContext) {}

  /** Never fails: what could not be stored says so where it stands. */
  async keepFiles(question: FormQuestion, files: readonly DraftFile[], batch: Batch = {}): Promise<void> {
    await Promise.all(
      files.filter(isPicked).map((file) => {
        const known = this.keeping.get(file.id);
        if (known) return known;
        const kept = this.keepFile(question, file, batch).finally(() => this.keeping.delete(file.id));
        this.keeping.set(file.id, kept);
        return kept;
      }),
    );
  }

  /** What the phone's store has yet to take, by its id. Other roads have a queue that needs no vault. */
  waitingFiles(): ReadonlyMap<string, WaitingFile> {
    const waiting = new Map<string, WaitingFile>();
    const state = this.context.store.read();
    for (const [questionId, { files }] of isOnPhoneRoad(state) ? Object.entries(state.drafts) : []) {
      for (const { id, kind, file, status } of files.filter(isPicked)) {
        // out of sight, as behind the question for the screen lock, the app may end before the store has it
        const isTaken = status !== 'error' && !document.hidden;
        waiting.set(id, { questionId, kind, file, isTaken });
      }
    }
    return waiting;
  }

  get keepingCount(): number {
    return this.keeping.size;
  }

  async whenKept(): Promise<void> {
    while (this.keeping.size > 0) await Promise.all(this.keeping.values());
  }

  /** Tries again what could not be stored. */
  async keepRemaining(): Promise<void> {
    const { store, gate } = this.context;
    const { sections, drafts, queued } = store.read();
    const mayStart = gate.mustAskOnline ? [] : queued.filter(({ awaitsStart }) => awaitsStart);
    const batch: Batch = {};
    await Promise.all([
      ...questionsIn(sections).map((question) =>
        this.keepFiles(question, drafts[question.id]?.files ?? [], batch),
      ),
      ...mayStart.map((item) => this.retryQueued(item)),
    ]);
  }

  async retryFile(question: FormQuestion, file: DraftFile): Promise<void> {
    const queued = this.context.store.read().queued.find(({ key }) => key === file.localKey);
    if (queued) await this.retryQueued(queued);
    else await this.keepFiles(question, [file]);
  }

  async retryQueued({ key, awaitsStart }: Pick<EvidenceQueueItem, 'key' | 'awaitsStart'>): Promise<void> {
    const { gate, world, store } = this.context;
    if (awaitsStart) {
      if (!(await gate.allowsOnlineWork())) return;
      store.tell({ type: 'workStored' });
    }
    await world.evidence.retryEvidence(key);
  }

  /** The worker gives up a file that the server doesn't have yet. */
  async dropFile(question: FormQuestion, { id, file, localKey }: DraftFile): Promise<void> {
    const { store, world, phoneMedia } = this.context;
    const queued = store.read().queued.find(({ key }) => key === localKey);
    if (queued) {
      return world.evidence.removeEvidence(queued).catch((failure) => world.stage.fail(errorText(failure)));
    }
    if (!isEditable(store.read(), world.rights)) return;
    const isPhone = isOnPhoneRoad(store.read());
    try {
      if (!isPhone) await world.evidence.removeUnqueued(id);
    } catch (failure) {
      return world.stage.fail(errorText(failure));
    }
    store.tell({ type: 'fileDropped', questionId: question.id, fileId: id });
    if (localKey) return;
    const { isMediaRead, media } = store.read();
    // of one that it has never heard of, the phone's store has nothing to forget, and need not be opened
    const isUnknown = isMediaRead && !media.captures.some((capture) => capture.capture_name === file.name);
    if (isPhone && !isUnknown) await phoneMedia.discardCapture({ id, capture_name: file.name });
    else await discardSessionCameraCaptureIfOwned(file.name);
  }

  private async keepFile(question: FormQuestion, file: PickedFile, batch: Batch): Promise<void> {
    const { store, world, gate, phoneMedia } = this.context;
    const tell = (changes: Partial<DraftFile>) =>
      store.tell({ type: 'fileChanged', questionId: question.id, fileId: file.id, changes });
    const isPhone = isOnPhoneRoad(store.read());
    const awaitsStart = gate.mustAskOnline;
    tell({ status: 'uploading', errorMessage: undefined });
    try {
      // first all are made sure of: the app may be killed, also while it waits for a position
      if (!isPhone) {
        const queue = (isHeld: boolean) => queueDraftFile(this.context, question, file, isHeld);
        const key = await queue(awaitsStart).catch(async (failure) => {
          // without room on this device only the server can take it, and with it the work begins
          if (!awaitsStart || !(await gate.allowsOnlineWork())) throw failure;
          return queue(false);
        });
        await discardSessionCameraCaptureIfOwned(file.file.name);
        if (awaitsStart) await this.retryQueued({ key, awaitsStart });
        return;
      }
      // one after the other: each is held in memory as a whole
      await this.inTurn('register', batch, () => registerCapture(this.context, question, file));
      if (await gate.allowsLocalWork()) {
        await this.inTurn('keep', batch, () => keepFileOnPhone(this.context, question, file));
      } else {
        tell({ status: 'error', errorMessage: START_LOCATION_NEEDED });
      }
    } catch (failure) {
      tell({ status: 'error', errorMessage: errorText(failure) });
      // the phone may have it all the same, when only that answer was lost
      if (isPhone) await phoneMedia.read();
      const { files } = draftOf(store.read(), question);
      if (!files.some(({ id }) => id === file.id)) return;
      world.stage.fail(isPhone ? phoneFailure(failure, file.kind) : queueFailure(failure));
    }
  }

  private inTurn(step: 'register' | 'keep', batch: Batch, task: () => Promise<void>): Promise<void> {
    return this.phoneTurns.run(step, async () => {
      if (batch.lockRefusal) throw batch.lockRefusal;
      try {
        await task();
      } catch (failure) {
        if (isLocked(failure)) batch.lockRefusal = failure;
        throw failure;
      }
    });
  }
}

const phoneFailure = (failure: unknown, kind: DraftFile['kind']) =>
  mediaSaveErrorText(failure, kind) ??
  `Não foi possível guardar a mídia no dispositivo. ${failureSentence(failure)}`;

const queueFailure = (failure: unknown) =>
  `Não foi possível guardar a evidência no dispositivo. O arquivo continua pendente nesta tela. ${errorText(failure)}`;
