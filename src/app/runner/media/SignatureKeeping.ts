/**
 * The pad hands over the whole signature after every stroke. What is done with one question's signature follows each
 * other, so that clearing it also removes what was just being stored.
 */

import { isHttpClientError } from '../../../client/errors';
import { KeyedTasks } from '../../../client/keyedTasks';
import type { FormQuestion } from '../../../form/formRecords';
import { randomUuid } from '../../../text/data/identifiers';
import { failureSentence } from '../saving/failureSentence';
import { roadOf } from '../session/openedExecution';
import { isEditable, isOnPhone } from '../session/runnerFacts';
import type { MediaContext } from './MediaKeeping';
import type { MediaRemoval } from './MediaRemoval';
import { keepSignatureOnPhone } from './phoneFiles';
import { queueFile } from './queuedFiles';

/** The failed signature of a question stands apart from its answer, which may be saved. */
const saveKey = (questionId: string) => `signature:${questionId}`;

export class SignatureKeeping {
  private readonly turns = new KeyedTasks();
  /** The last signature of each question, until it is stored. */
  readonly unsaved = new Map<string, { question: FormQuestion; image: File }>();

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
    const { store, world, pending } = this.context;
    if (!isEditable(store.read(), world.rights)) return;
    const key = saveKey(question.id);
    store.tell({ type: 'saveStarted', key });
    const signature = { question, image };
    // also while it waits for its turn: the session may end before that
    this.unsaved.set(question.id, signature);
    const turn = this.turns.run(question.id, async () => {
      try {
        const isKept = await this.store(question, image);
        if (isKept && this.unsaved.get(question.id) === signature) this.unsaved.delete(question.id);
        store.tell(
          isKept ? { type: 'mediaSaved', key, questionId: question.id } : { type: 'saveHeldBack', key },
        );
      } catch (failure) {
        store.tell({ type: 'saveFailed', key, failure });
        const where = isOnPhone(store.read()) ? ' no dispositivo' : '';
        world.stage.fail(`Não foi possível salvar a assinatura${where}. ${failureSentence(failure)}`);
      }
    });
    await pending.track(turn);
  }

  /** False when the stored signature stays, which people were told. */
  clear(question: FormQuestion): Promise<boolean> {
    const { store, pending } = this.context;
    const key = saveKey(question.id);
    this.unsaved.delete(question.id);
    const turn = this.turns.run(question.id, () => this.removal.removeSignature(question.id));
    // one that could not be stored is no reason any more to keep the worker here
    store.tell({ type: 'saveStarted', key });
    return pending.track(turn.finally(() => store.tell({ type: 'saveHeldBack', key })));
  }

  /** False when the start position is missing. */
  private async store(question: FormQuestion, image: File): Promise<boolean> {
    const { store, world, gate } = this.context;
    if (isOnPhone(store.read())) {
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
      if (isHttpClientError(failure) && !failure.response) return this.queue(question, image);
      throw failure;
    }
  }

  private async upload(question: FormQuestion, image: File): Promise<boolean> {
    const { store, world, saving } = this.context;
    const isWaiting = store
      .read()
      .queued.some((item) => item.question === question.id && item.type === 'ASSINATURA');
    // an earlier one that still waits would arrive after this one and take its place
    if (isWaiting) return this.queue(question, image);
    const answer = await saving.save(question.id);
    if (!answer) return false;
    await world.evidence.withUploadLock(() =>
      world.server.uploadSignature(world.executionId, answer.id, image),
    );
    await world.cache.refreshServerMedia();
    return true;
  }

  private async queue(question: FormQuestion, file: File): Promise<boolean> {
    await queueFile(this.context, question, {
      id: randomUuid(),
      type: 'ASSINATURA',
      name: 'assinatura.png',
      file,
    });
    return true;
  }
}
