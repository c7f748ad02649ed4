/**
 * Saves typed answers. Saves of one question run one after the other, each with the draft at that moment; different
 * questions don't wait for each other. The save strategy decides where an answer is stored.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import { assertAnswerCanBeSaved } from '../../../form/answerChecks';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import { buildAnswerPayload } from '../../../form/filling/draftValues';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import type { OpenForm } from '../opened/openForm';
import type { StartGate } from '../start/StartGate';
import { isEditable } from '../state/runnerFacts';
import { questionsIn } from '../state/runnerState';
import { draftOf, draftsEqual } from '../state/unsavedDrafts';
import type { SaveStrategy } from '../strategies/saveStrategy';
import type { ServerAnswers } from '../strategies/server/ServerAnswers';
import { ExecutionOperationError, isTransientFailure } from './operationErrors';
import type { RunningSaves } from './RunningSaves';

/** Services that the save strategies use for answers. */
export interface SavingContext extends OpenForm {
  gate: StartGate;
  runningSaves: RunningSaves;
  serverAnswers: ServerAnswers;
  /** May change while the form is open, as the phone or the server may take over the execution. */
  strategy(): SaveStrategy;
}

interface Save {
  stored: Promise<RunnerAnswer | undefined>;
  /** Missing while the save waits in the queue. */
  draft?: AnswerDraft;
}

export class AnswerSaving {
  private readonly queue = new KeyedQueue();
  /** The last running save, by question id. */
  private readonly lastSaves = new Map<string, Save>();

  constructor(private readonly context: SavingContext) {}

  /** Returns the stored answer. Errors are also stored in the runner's state, for the screen. */
  async saveAnswer(questionId: string): Promise<RunnerAnswer | undefined> {
    const { store, deps, runningSaves } = this.context;
    const question = questionsIn(store.getState().sections).find(({ id }) => id === questionId);
    if (!question || !isEditable(store.getState(), deps.rights)) throw new Error('Pergunta não editável');

    const last = this.lastSaves.get(questionId);
    // the last save already stores the present draft
    if (last && (!last.draft || draftsEqual(last.draft, draftOf(store.getState(), question))))
      return last.stored;
    const save: Save = {
      stored: runningSaves.trackSave(questionId, () =>
        this.queue.runAfterPreviousTasks(questionId, () =>
          // locked, as the upload of a photo may be creating the same answer now, even in another tab
          deps.evidence.withAnswerLock(deps.executionId, questionId, () =>
            this.saveCurrentDraft(question, save),
          ),
        ),
      ),
    };
    this.lastSaves.set(questionId, save);
    return save.stored.finally(() => {
      if (this.lastSaves.get(questionId) === save) this.lastSaves.delete(questionId);
    });
  }

  private async saveCurrentDraft(question: FormQuestion, save: Save): Promise<RunnerAnswer | undefined> {
    const { store, deps, strategy } = this.context;
    const { id } = question;
    const draft = draftOf(store.getState(), question);
    save.draft = draft;
    const payload = buildAnswerPayload(question, draft);
    try {
      assertAnswerCanBeSaved(question, draft);
      store.dispatch({ type: 'answerSent', questionId: id, draft });
      const stored = await strategy().saveAnswer(this.context, { question, draft, payload });
      if (stored) store.dispatch({ type: 'answerSaved', questionId: id, draft, ...stored });
      else store.dispatch({ type: 'saveHeldBack', key: id });
      return store.getState().answers[id];
    } catch (failure) {
      store.dispatch({
        type: 'saveFailed',
        key: id,
        failure,
        ...(isTransientFailure(failure) && { sent: payload }),
      });
      const isEnded = failure instanceof ExecutionOperationError && failure.api.code === 'EXECUTION_NOT_OPEN';
      if (isEnded) deps.cache.endedElsewhere();
      throw failure;
    }
  }
}
