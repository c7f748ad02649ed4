/**
 * Saves signatures. The pad hands over the whole signature after each stroke. Saves and removals for the same question
 * run one after the other, so that clearing a signature also removes one that was still being saved.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import type { FormQuestion } from '../../../form/records/formRecords';
import { formatFailure } from '../saving/formatFailure';
import { isPermanentRefusal } from '../saving/saveFailures';
import { START_LOCATION_NEEDED } from '../start/StartGate';
import { isEditable } from '../state/runnerFacts';
import { signatureSaveKey } from '../state/runnerState';
import type { MediaRemoval } from './MediaRemoval';
import type { MediaContext } from './MediaSaving';

interface Signature {
  question: FormQuestion;
  image: File;
}

export class SignatureSaving {
  private readonly queue = new KeyedQueue();
  /** The latest signature of each question, until it is saved. */
  readonly unsaved = new Map<string, Signature>();

  constructor(
    private readonly context: MediaContext,
    private readonly removal: MediaRemoval,
  ) {}

  /** Waits for running saves, and retries signatures that could not be saved. */
  async retryUnsavedSignatures(): Promise<void> {
    const all = [...this.unsaved.values()];
    await Promise.all(
      all.map(({ question, image }) =>
        this.queue.hasUnfinishedTask(question.id)
          ? this.queue.runAfterPreviousTasks(question.id, async () => {})
          : this.saveSignature(question, image),
      ),
    );
  }

  /** Never rejects, as the screen shows the error and the pad still shows the signature. */
  async saveSignature(question: FormQuestion, image: File): Promise<void> {
    const { store, deps, runningSaves } = this.context;
    if (!isEditable(store.getState(), deps.rights)) return;
    const signature = { question, image };
    // recorded before the save is queued, as the session may end while the save waits
    this.unsaved.set(question.id, signature);
    await runningSaves.trackSave(signatureSaveKey(question.id), () =>
      this.queue.runAfterPreviousTasks(question.id, () => this.saveSignatureUnlessReplaced(signature)),
    );
  }

  private async saveSignatureUnlessReplaced(signature: Signature): Promise<void> {
    const { store, deps } = this.context;
    const strategy = this.context.strategy();
    const { question, image } = signature;
    const key = signatureSaveKey(question.id);
    // a later stroke replaces this signature, and clearing the pad removes it
    const isLatest = () => this.unsaved.get(question.id) === signature;
    const [outcome] = await Promise.allSettled([
      isLatest() && strategy.saveSignature(this.context, question, image),
    ]);
    if (!isLatest()) {
      store.dispatch({ type: 'saveHeldBack', key });
    } else if (outcome.status === 'rejected') {
      // failed saves are retried automatically, so the worker is notified only the first time
      const isTold = store.getState().saves.failures.has(key);
      store.dispatch({ type: 'saveFailed', key, failure: outcome.reason });
      const where = strategy.savesFilesInVault ? ' no dispositivo' : '';
      const sentence = `Não foi possível salvar a assinatura${where}. ${formatFailure(outcome.reason)}`;
      if (!isTold) deps.stage.fail(sentence);
    } else if (outcome.value) {
      this.unsaved.delete(question.id);
      store.dispatch({ type: 'mediaSaved', key, questionId: question.id });
    } else {
      // not stored anywhere, as the start location is missing; a dialog has already explained that
      store.dispatch({ type: 'saveFailed', key, failure: new Error(START_LOCATION_NEEDED) });
    }
  }

  /** Discards the question's signature if the server will never accept it. */
  discardRefusedSignature(questionId: string): void {
    const { store } = this.context;
    const key = signatureSaveKey(questionId);
    if (!isPermanentRefusal(store.getState().saves.failures.get(key))) return;
    this.unsaved.delete(questionId);
    store.dispatch({ type: 'saveHeldBack', key });
  }

  /** Returns false if the saved signature could not be removed; a notice says why. */
  clearSignature(question: FormQuestion): Promise<boolean> {
    const { store, runningSaves } = this.context;
    const key = signatureSaveKey(question.id);
    this.unsaved.delete(question.id);
    const forgotten = this.recordSignatureClearedDuringUpload(question.id);
    const remove = async () => {
      await forgotten;
      return this.removal.removeSignature(question.id);
    };
    return runningSaves.trackSave(key, () =>
      // clears an earlier error of this signature, which would keep the worker from leaving the screen
      this.queue
        .runAfterPreviousTasks(question.id, remove)
        .finally(() => store.dispatch({ type: 'saveHeldBack', key })),
    );
  }

  /**
   * Records that a signature was cleared during its upload, as it would otherwise reappear if the app ended before the
   * server responds.
   */
  private async recordSignatureClearedDuringUpload(questionId: string): Promise<void> {
    const { deps, signatureUploads } = this.context;
    const { evidence, executionId } = deps;
    const answerId = signatureUploads.get(questionId);
    // if the removal can't be recorded, the signature is removed after its upload
    if (answerId) await evidence.removeSentSignature(executionId, questionId, answerId).catch(() => {});
  }
}
