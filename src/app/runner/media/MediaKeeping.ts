/**
 * Saves each photo and file as soon as it is picked; the save strategy decides where. Until then the file stays in the
 * draft, with a button to retry.
 */
import { errorText } from '../../../client/errors';
import type { DraftFile } from '../../../form/filling/answerDraft';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { AnswerSaving, SavingContext } from '../saving/answerSaving';
import type { WaitingFile } from '../saving/FileRecovery';
import { START_LOCATION_NEEDED } from '../start/StartGate';
import { isEditable } from '../state/runnerFacts';
import { questionsIn } from '../state/runnerState';
import { draftOf, isUnkept } from '../state/unsavedDrafts';
import type { PhoneMedia } from '../strategies/phone/PhoneMedia';
import type { Batch, PickedFile } from '../strategies/saveStrategy';
import { sendQueued } from '../strategies/server/serverFiles';

const isPicked = (file: DraftFile): file is PickedFile => file.file instanceof File && isUnkept(file);

/** Services that the save strategies use for photos, files and signatures. */
export interface MediaContext extends SavingContext {
  saving: AnswerSaving;
  phoneMedia: PhoneMedia;
  /** Signatures that are being uploaded: the ids of their answers, by question id. */
  signatureUploads: Map<string, string>;
}

export class MediaKeeping {
  /** Running saves, by the id of the draft file. */
  private readonly keeping = new Map<string, Promise<void>>();

  constructor(private readonly context: MediaContext) {}

  /** Never rejects: a file that can't be saved shows its error in the form. */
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

  /** Lists files that the vault hasn't stored yet, by id: recovery keeps copies of them. */
  waitingFiles(): ReadonlyMap<string, WaitingFile> {
    const waiting = new Map<string, WaitingFile>();
    const { store, strategy } = this.context;
    if (!strategy().keepsFilesInVault) return waiting;
    for (const [questionId, { files }] of Object.entries(store.read().drafts)) {
      for (const { id, kind, file, status } of files.filter(isPicked)) {
        // while the app is hidden, as behind the screen lock prompt, the phone may end it before the vault has the file
        const isTaken = status !== 'error' && !document.hidden;
        waiting.set(id, { questionId, kind, file, isTaken });
      }
    }
    return waiting;
  }

  async whenKept(): Promise<void> {
    while (this.keeping.size > 0) await Promise.all(this.keeping.values());
  }

  /** Retries files that could not be saved, and uploads that waited for the start position. */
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

  retryQueued(item: EvidenceQueueItem): Promise<void> {
    return sendQueued(this.context, item);
  }

  /** Discards a file that the server doesn't have yet. */
  async dropFile(question: FormQuestion, file: DraftFile): Promise<void> {
    const { store, deps, strategy } = this.context;
    const queued = store.read().queued.find(({ key }) => key === file.localKey);
    if (!queued && !isEditable(store.read(), deps.rights)) return;
    try {
      if (queued) return await deps.evidence.removeEvidence(queued);
      await deps.evidence.removeUnqueued(file.id);
    } catch (failure) {
      return deps.stage.fail(errorText(failure));
    }
    store.dispatch({ type: 'fileDropped', questionId: question.id, fileId: file.id });
    if (isUnkept(file)) await strategy().forgetFile(this.context, file);
  }

  private async keepFile(question: FormQuestion, file: PickedFile, batch: Batch): Promise<void> {
    const { store, deps, phoneMedia } = this.context;
    const strategy = this.context.strategy();
    const updateFile = (changes: Partial<DraftFile>) =>
      store.dispatch({ type: 'fileChanged', questionId: question.id, fileId: file.id, changes });
    updateFile({ status: 'uploading', errorMessage: undefined });
    try {
      const isKept = await strategy.keepFile(this.context, question, file, batch);
      if (!isKept) updateFile({ status: 'error', errorMessage: START_LOCATION_NEEDED });
    } catch (failure) {
      updateFile({ status: 'error', errorMessage: errorText(failure) });
      // the phone may have stored the file although its response was lost
      await phoneMedia.read();
      const { files } = draftOf(store.read(), question);
      if (files.some(({ id }) => id === file.id))
        deps.stage.fail(strategy.fileFailureText(failure, file.kind));
    }
  }
}
