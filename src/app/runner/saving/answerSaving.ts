/**
 * Saves what stands in the fields. Saves of one question follow each other, and each takes the draft as it stands
 * when its turn comes; questions don't wait for one another. Where an answer goes depends on the execution: see the
 * four roads beside this file.
 */
import { KeyedTasks } from '../../../client/keyedTasks';
import { assertNumericAnswerText, assertOfflineAnswerPayload } from '../../../form/answerChecks';
import type { AnswerPayload } from '../../../form/executionRecords';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import { buildAnswerPayload } from '../../../form/filling/draftValues';
import { questionTypeOf } from '../../../form/formItems';
import type { FormQuestion } from '../../../form/formRecords';
import { type RunnerAnswer, roadOf } from '../session/openedExecution';
import type { RunnerStore } from '../session/RunnerStore';
import { isEditable } from '../session/runnerFacts';
import { questionsIn, type RunnerOperation } from '../session/runnerState';
import type { RunnerWorld } from '../session/runnerWorld';
import { draftOf } from '../session/unsavedDrafts';
import type { StartGate } from '../start/StartGate';
import { saveInCreatedExecution } from './createdRoad';
import type { PendingWork } from './PendingWork';
import { saveOnPhone } from './phoneRoad';
import { saveOnServer } from './serverRoad';

export interface AnswerToSave {
  question: FormQuestion;
  draft: AnswerDraft;
  payload: AnswerPayload;
}

export interface StoredAnswer {
  answer: RunnerAnswer;
  /** How it travels to the server, when it does so by itself. */
  operation?: RunnerOperation;
}

/** What the roads work with. */
export interface SavingContext {
  store: RunnerStore;
  world: RunnerWorld;
  gate: StartGate;
  pending: PendingWork;
}

/** Answers null when the start position is missing: nothing was saved, and a dialog says why. */
export type Road = (context: SavingContext, answer: AnswerToSave) => Promise<StoredAnswer | null>;

const ROADS: Record<ReturnType<typeof roadOf>, Road> = {
  phone: saveOnPhone,
  created: saveInCreatedExecution,
  server: saveOnServer,
};

export class AnswerSaving {
  private readonly turns = new KeyedTasks();

  constructor(private readonly context: SavingContext) {}

  /** Answers what is stored afterwards. Failures also stand in the state, where the screen shows them. */
  async save(questionId: string): Promise<RunnerAnswer | undefined> {
    const { store, world, pending } = this.context;
    const question = questionsIn(store.read().sections).find(({ id }) => id === questionId);
    if (!question || !isEditable(store.read(), world.rights)) throw new Error('Pergunta não editável');

    store.tell({ type: 'saveStarted', key: questionId });
    return pending.track(
      this.turns.run(questionId, () =>
        // the upload of a photo may be creating the question's answer right now, in this tab or another
        world.evidence.withAnswerLock(world.executionId, questionId, () => this.saveInTurn(question)),
      ),
    );
  }

  private async saveInTurn(question: FormQuestion): Promise<RunnerAnswer | undefined> {
    const { store } = this.context;
    const { id } = question;
    try {
      const draft = draftOf(store.read(), question);
      const payload = buildAnswerPayload(question, draft);
      assertNumericAnswerText(questionTypeOf(question), draft.number, question);
      if (questionTypeOf(question) === 'NOTA') assertOfflineAnswerPayload(question, payload);

      const stored = await ROADS[roadOf(store.read().execution)](this.context, { question, draft, payload });
      if (stored) store.tell({ type: 'answerSaved', questionId: id, draft, ...stored });
      else store.tell({ type: 'saveHeldBack', key: id });
      return store.read().answers[id];
    } catch (failure) {
      store.tell({ type: 'saveFailed', key: id, failure });
      throw failure;
    }
  }
}
