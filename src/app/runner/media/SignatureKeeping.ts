/**
 * The pad hands over the whole signature after every stroke. What is done with one question's signature follows each
 * other, so that clearing it also removes what was just being stored.
 */
import { normaliseError } from '../../../client/errors';
import { KeyedTasks } from '../../../client/keyedTasks';
import { isLocalAnswerId } from '../../../form/filling/localAnswerIds';
import type { FormQuestion } from '../../../form/records/formRecords';
import { randomUuid } from '../../../text/data/identifiers';
import { roadOf } from '../opened/openedExecution';
import { failureSentence } from '../saving/failureSentence';
import { ExecutionOperationError } from '../saving/operationErrors';
import { START_LOCATION_NEEDED } from '../start/StartGate';
import { isEditable, isOnPhoneRoad } from '../state/runnerFacts';
import { signatureKey } from '../state/runnerState';
import type { MediaContext } from './MediaKeeping';
import type { MediaRemoval } from './MediaRemoval';
import { keepSignatureOnPhone } from './phoneFiles';
import { queueFile } from './queuedFiles';

interface Signature {
  question: FormQuestion;
  image: File;
}

export class SignatureKeeping {
  private readonly turns = new KeyedTasks();
  /** The last signature of each question, until it is stored. */
  readonly unsaved = new Map<string, Signature>();
  /** The answers whose signature is on its way to the server, by question. */
  private readonly uploads = new Map<string, string>();

  constructor(
    private readonly context: MediaContext,
    private readonly removal: MediaRemoval,
  ) {}

  /** Tries again what could not be stored. */
  async keepRemaining(): Promise<void> {
    const all = [...this.unsaved.values()];
    await Promise.all(all.map(({ question, image }) => this.keep(question, image)));
  }

  /** Never fails: the screen says what went wrong, and the pad still shows the signature. */
  async keep(question: FormQuestion, image: File): Promise<void> {
    const { store, world, runningSaves } = this.context;
    if (!isEditable(store.read(), world.rights)) return;
    const signature = { question, image };
    // also while it waits for its turn: the session may end before that
    this.unsaved.set(question.id, signature);
    await runningSaves.track(signatureKey(question.id), () =>
      this.turns.run(question.id, () => this.keepInTurn(signature)),
    );
  }

  private async keepInTurn(signature: Signature): Promise<void> {
    const { store, world } = this.context;
    const { question, image } = signature;
    const key = signatureKey(question.id);
    // a later stroke brings all of it, and what the worker has cleared is nobody's concern any more
    const isWanted = () => this.unsaved.get(question.id) === signature;
    const [outcome] = await Promise.allSettled([isWanted() && this.store(question, image)]);
    if (!isWanted()) {
      store.tell({ type: 'saveHeldBack', key });
    } else if (outcome.status === 'rejected') {
      // it is tried again by itself, which nobody wants to hear of each time
      const isTold = store.read().saves.failures.has(key);
      store.tell({ type: 'saveFailed', key, failure: outcome.reason });
      const where = isOnPhoneRoad(store.read()) ? ' no dispositivo' : '';
      const sentence = `Não foi possível salvar a assinatura${where}. ${failureSentence(outcome.reason)}`;
      if (!isTold) world.stage.fail(sentence);
    } else if (outcome.value) {
      this.unsaved.delete(question.id);
      store.tell({ type: 'mediaSaved', key, questionId: question.id });
    } else {
      // a dialog has said why; until that is mended, only this screen has the signature
      store.tell({ type: 'saveFailed', key, failure: new Error(START_LOCATION_NEEDED) });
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
      this.turns.run(question.id, remove).finally(() => store.tell({ type: 'saveHeldBack', key })),
    );
  }

  /** The app may end before the server has answered, and the signature would be back. */
  private async forgetUpload(questionId: string): Promise<void> {
    const { evidence, executionId } = this.context.world;
    const answerId = this.uploads.get(questionId);
    // without storage it is removed once the server has answered
    if (answerId) await evidence.removeSentSignature(executionId, questionId, answerId).catch(() => {});
  }

  /** False when the start position is missing. */
  private async store(question: FormQuestion, image: File): Promise<boolean> {
    const { store, world, gate } = this.context;
    if (isOnPhoneRoad(store.read())) {
      if (!(await gate.allowsLocalWork())) return false;
      await keepSignatureOnPhone(this.context, question.id, image);
      return true;
    }
    const mustWait = roadOf(store.read().execution) === 'created' || world.isOffline();
    if (mustWait) return this.queue(question, image);
    if (!(await gate.allowsOnlineWork())) return false;
    try {
      return await this.upload(question, image);
    } catch (failure) {
      const api = failure instanceof ExecutionOperationError ? failure.api : normaliseError(failure);
      if (!api.isNetworkError) throw failure;
      // the queue brings the answer along: that it could not be sent is no reason to keep the worker here
      store.tell({ type: 'saveStarted', key: question.id });
      store.tell({ type: 'saveHeldBack', key: question.id });
      return this.queue(question, image, { isSent: true });
    }
  }

  private async upload(question: FormQuestion, image: File): Promise<boolean> {
    const { store, world, saving } = this.context;
    const isWaiting = store
      .read()
      .queued.some((item) => item.question === question.id && item.type === 'ASSINATURA');
    // a browser without storage keeps none
    const removals = await world.evidence.executionRemovals(world.executionId).catch(() => []);
    const isBeingRemoved = removals.some(({ evidence }) => evidence.question === question.id);
    // an earlier one would arrive after this one and take its place
    if (isWaiting || isBeingRemoved) return this.queue(question, image);
    const answer = await saving.save(question.id);
    if (!answer) return false;
    // it is on its way itself, and the server has nothing yet to which the signature could belong
    if (isLocalAnswerId(answer.id)) return this.queue(question, image);
    this.uploads.set(question.id, answer.id);
    await world.evidence
      .withDirectUploadLock(() => world.server.uploadSignature(world.executionId, answer.id, image))
      .finally(() => this.uploads.delete(question.id));
    await world.cache.refreshServerMedia();
    return true;
  }

  /** `isSent`: the server may have it, as only the answer to that was lost. */
  private async queue(question: FormQuestion, file: File, { isSent = false } = {}): Promise<boolean> {
    await queueFile(this.context, question, {
      id: randomUuid(),
      type: 'ASSINATURA',
      name: 'assinatura.png',
      file,
      isSent,
    });
    // the worker's next stroke, a clear or the finish may follow before the screen hears of it
    const { store, world } = this.context;
    store.tell({ type: 'queueRead', items: await world.evidence.executionEvidence(world.executionId) });
    return true;
  }
}
