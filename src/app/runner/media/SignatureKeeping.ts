/**
 * The pad hands over the whole signature after every stroke. What is done with one question's signature follows each
 * other, so that clearing it also removes what was just being stored.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import type { FormQuestion } from '../../../form/records/formRecords';
import { failureSentence } from '../saving/failureSentence';
import { START_LOCATION_NEEDED } from '../start/StartGate';
import { isEditable } from '../state/runnerFacts';
import { signatureKey } from '../state/runnerState';
import type { MediaContext } from './MediaKeeping';
import type { MediaRemoval } from './MediaRemoval';

interface Signature {
  question: FormQuestion;
  image: File;
}

export class SignatureKeeping {
  private readonly queue = new KeyedQueue();
  /** The last signature of each question, until it is stored. */
  readonly unsaved = new Map<string, Signature>();

  constructor(
    private readonly context: MediaContext,
    private readonly removal: MediaRemoval,
  ) {}

  /** Waits for those on their way, and tries again what could not be stored. */
  async keepRemaining(): Promise<void> {
    const all = [...this.unsaved.values()];
    await Promise.all(
      all.map(({ question, image }) =>
        this.queue.isBusy(question.id)
          ? this.queue.run(question.id, async () => {})
          : this.keep(question, image),
      ),
    );
  }

  /** Never fails: the screen says what went wrong, and the pad still shows the signature. */
  async keep(question: FormQuestion, image: File): Promise<void> {
    const { store, deps, runningSaves } = this.context;
    if (!isEditable(store.read(), deps.rights)) return;
    const signature = { question, image };
    // also while it waits for its turn: the session may end before that
    this.unsaved.set(question.id, signature);
    await runningSaves.track(signatureKey(question.id), () =>
      this.queue.run(question.id, () => this.keepInTurn(signature)),
    );
  }

  private async keepInTurn(signature: Signature): Promise<void> {
    const { store, deps } = this.context;
    const strategy = this.context.strategy();
    const { question, image } = signature;
    const key = signatureKey(question.id);
    // a later stroke brings all of it, and what the worker has cleared is nobody's concern any more
    const isWanted = () => this.unsaved.get(question.id) === signature;
    const [outcome] = await Promise.allSettled([
      isWanted() && strategy.keepSignature(this.context, question, image),
    ]);
    if (!isWanted()) {
      store.dispatch({ type: 'saveHeldBack', key });
    } else if (outcome.status === 'rejected') {
      // it is tried again by itself, which nobody wants to hear of each time
      const isTold = store.read().saves.failures.has(key);
      store.dispatch({ type: 'saveFailed', key, failure: outcome.reason });
      const where = strategy.keepsFilesInVault ? ' no dispositivo' : '';
      const sentence = `Não foi possível salvar a assinatura${where}. ${failureSentence(outcome.reason)}`;
      if (!isTold) deps.stage.fail(sentence);
    } else if (outcome.value) {
      this.unsaved.delete(question.id);
      store.dispatch({ type: 'mediaSaved', key, questionId: question.id });
    } else {
      // a dialog has said why; until that is mended, only this screen has the signature
      store.dispatch({ type: 'saveFailed', key, failure: new Error(START_LOCATION_NEEDED) });
    }
  }

  /** False when the stored signature stays, which people were told. */
  clear(question: FormQuestion): Promise<boolean> {
    const { store, runningSaves } = this.context;
    const key = signatureKey(question.id);
    this.unsaved.delete(question.id);
    const forgotten = this.forgetUpload(question.id);
    const remove = async () => {
      await forgotten;
      return this.removal.removeSignature(question.id);
    };
    return runningSaves.track(key, () =>
      // one that could not be stored is no reason any more to keep the worker here
      this.queue.run(question.id, remove).finally(() => store.dispatch({ type: 'saveHeldBack', key })),
    );
  }

  /** The app may end before the server has responded, and the signature would be back. */
  private async forgetUpload(questionId: string): Promise<void> {
    const { deps, signatureUploads } = this.context;
    const { evidence, executionId } = deps;
    const answerId = signatureUploads.get(questionId);
    // without storage it is removed once the server has responded
    if (answerId) await evidence.removeSentSignature(executionId, questionId, answerId).catch(() => {});
  }
}
