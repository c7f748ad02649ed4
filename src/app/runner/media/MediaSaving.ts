/**
 * Saves each photo and file as soon as it is picked, where the save strategy decides. A file that can't be saved stays
 * in the draft, with a button to retry.
 */
import { errorText } from '../../../client/errors';
import type { DraftFile } from '../../../form/filling/answerDraft';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { EvidenceQueueItem } from '../../../offline/evidence/evidenceRecords';
import type { AnswerSaving, SavingContext } from '../saving/answerSaving';
import type { UnsavedFile } from '../saving/FileRecovery';
import { START_LOCATION_NEEDED } from '../start/StartGate';
import { isEditable } from '../state/runnerFacts';
import { questionsIn } from '../state/runnerState';
import { draftOf, isUnsavedFile } from '../state/unsavedDrafts';
import type { PhoneMedia } from '../strategies/phone/PhoneMedia';
import type { FileBatch, PickedFile } from '../strategies/saveStrategy';
import { sendQueuedFile } from '../strategies/server/serverFiles';

const isPickedFile = (file: DraftFile): file is PickedFile =>
  file.file instanceof File && isUnsavedFile(file);

/** Services that the save strategies use for photos, files and signatures. */
export interface MediaContext extends SavingContext {
  saving: AnswerSaving;
  phoneMedia: PhoneMedia;
  /** Signatures that are being uploaded: the ids of their answers, by question id. */
  signatureUploads: Map<string, string>;
}

export class MediaSaving {
  /** Running saves, by the id of the draft file. */
  private readonly runningSaves = new Map<string, Promise<void>>();

  constructor(private readonly context: MediaContext) {}

  /** Never rejects, as a file that can't be saved shows its error in the form. */
  async saveFiles(question: FormQuestion, files: readonly DraftFile[], batch: FileBatch = {}): Promise<void> {
    await Promise.all(
      files.filter(isPickedFile).map((file) => {
        const known = this.runningSaves.get(file.id);
        if (known) return known;
        const kept = this.saveFile(question, file, batch).finally(() => this.runningSaves.delete(file.id));
        this.runningSaves.set(file.id, kept);
        return kept;
      }),
    );
  }

  /** Lists the files that the vault hasn't stored yet, by id, so that recovery can copy them. */
  listUnstoredFiles(): ReadonlyMap<string, UnsavedFile> {
    const waiting = new Map<string, UnsavedFile>();
    const { store, strategy } = this.context;
    if (!strategy().savesFilesInVault) return waiting;
    for (const [questionId, { files }] of Object.entries(store.getState().drafts)) {
      for (const { id, kind, file, status } of files.filter(isPickedFile)) {
        // the phone may end a hidden app before the vault has stored the file, so the file needs a copy
        const isBeingStored = status !== 'error' && !document.hidden;
        waiting.set(id, { questionId, kind, file, isBeingStored });
      }
    }
    return waiting;
  }

  async waitForFileSaves(): Promise<void> {
    while (this.runningSaves.size > 0) await Promise.all(this.runningSaves.values());
  }

  /** Retries files that could not be saved, and uploads that waited for the start location. */
  async retryUnsavedFiles(): Promise<void> {
    const { store, gate } = this.context;
    const { sections, drafts, queued } = store.getState();
    const mayStart = gate.needsLocationCheck ? [] : queued.filter(({ awaitsStart }) => awaitsStart);
    const batch: FileBatch = {};
    await Promise.all([
      ...questionsIn(sections).map((question) =>
        this.saveFiles(question, drafts[question.id]?.files ?? [], batch),
      ),
      ...mayStart.map((item) => this.retryQueuedUpload(item)),
    ]);
  }

  async retryFailedFile(question: FormQuestion, file: DraftFile): Promise<void> {
    const queued = this.context.store.getState().queued.find(({ key }) => key === file.localKey);
    if (queued) await this.retryQueuedUpload(queued);
    else await this.saveFiles(question, [file]);
  }

  retryQueuedUpload(item: EvidenceQueueItem): Promise<void> {
    return sendQueuedFile(this.context, item);
  }

  /** Discards a file that the server doesn't have yet. */
  async discardFile(question: FormQuestion, file: DraftFile): Promise<void> {
    const { store, deps, strategy } = this.context;
    const queued = store.getState().queued.find(({ key }) => key === file.localKey);
    if (!queued && !isEditable(store.getState(), deps.rights)) return;
    try {
      if (queued) return await deps.evidence.removeEvidence(queued);
      await deps.evidence.removeUnqueued(file.id);
    } catch (failure) {
      return deps.stage.fail(errorText(failure));
    }
    store.dispatch({ type: 'fileDropped', questionId: question.id, fileId: file.id });
    if (isUnsavedFile(file)) await strategy().discardFile(this.context, file);
  }

  private async saveFile(question: FormQuestion, file: PickedFile, batch: FileBatch): Promise<void> {
    const { store, deps, phoneMedia } = this.context;
    const strategy = this.context.strategy();
    const updateFile = (changes: Partial<DraftFile>) =>
      store.dispatch({ type: 'fileChanged', questionId: question.id, fileId: file.id, changes });
    updateFile({ status: 'uploading', errorMessage: undefined });
    try {
      const isKept = await strategy.saveFile(this.context, question, file, batch);
      if (!isKept) updateFile({ status: 'error', errorMessage: START_LOCATION_NEEDED });
    } catch (failure) {
      updateFile({ status: 'error', errorMessage: errorText(failure) });
      // the phone may have stored the file although the response was lost
      await phoneMedia.refreshMedia();
      const { files } = draftOf(store.getState(), question);
      if (files.some(({ id }) => id === file.id))
        deps.stage.fail(strategy.fileFailureText(failure, file.kind));
    }
  }
}
