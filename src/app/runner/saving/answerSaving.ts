/**
 * Saves what stands in the fields. Saves of one question follow each other, and each takes the draft as it stands
 * when its turn comes; questions don't wait for one another. Where an answer goes is up to the execution's road.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import { assertAnswerCanBeSaved } from '../../../form/answerChecks';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import { buildAnswerPayload } from '../../../form/filling/draftValues';

import type { FormQuestion } from '../../../form/records/formRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import type { RunnerDeps } from '../opened/runnerDeps';
import type { StartGate } from '../start/StartGate';
import type { RunnerStore } from '../state/RunnerStore';
import { isEditable } from '../state/runnerFacts';
import { questionsIn } from '../state/runnerState';
import { draftOf, draftsEqual } from '../state/unsavedDrafts';
import type { SaveStrategy } from '../strategies/saveStrategy';
import type { ServerAnswers } from '../strategies/server/ServerAnswers';
import { ExecutionOperationError, isTransientFailure } from './operationErrors';
import type { RunningSaves } from './RunningSaves';

/** What the roads work with. */
export interface SavingContext {
  store: RunnerStore;
  deps: RunnerDeps;
  gate: StartGate;
  runningSaves: RunningSaves;
  serverAnswers: ServerAnswers;
  /** Goes by the execution as it was opened, or read since: the phone or the server may have taken it over. */
  strategy(): SaveStrategy;
}

interface Save {
  stored: Promise<RunnerAnswer | undefined>;
  /** Missing until its turn comes. */
  draft?: AnswerDraft;
}

export class AnswerSaving {
  private readonly queue = new KeyedQueue();
  /** By question, the last one that is under way. */
  private readonly last = new Map<string, Save>();

  constructor(private readonly context: SavingContext) {}

  /** Returns what is stored afterwards. Failures also stand in the state, where the screen shows them. */
  async save(questionId: string): Promise<RunnerAnswer | undefined> {
    const { store, deps, runningSaves } = this.context;
    const question = questionsIn(store.read().sections).find(({ id }) => id === questionId);
    if (!question || !isEditable(store.read(), deps.rights)) throw new Error('Pergunta não editável');

    const last = this.last.get(questionId);
    // it brings what stands in the field now
    if (last && (!last.draft || draftsEqual(last.draft, draftOf(store.read(), question)))) return last.stored;
    const save: Save = {
      stored: runningSaves.track(questionId, () =>
        this.queue.run(questionId, () =>
          // the upload of a photo may be creating the question's answer right now, in this tab or another
          deps.evidence.withAnswerLock(deps.executionId, questionId, () => this.saveInTurn(question, save)),
        ),
      ),
    };
    this.last.set(questionId, save);
    return save.stored.finally(() => {
      if (this.last.get(questionId) === save) this.last.delete(questionId);
    });
  }

  private async saveInTurn(question: FormQuestion, save: Save): Promise<RunnerAnswer | undefined> {
    const { store, deps, strategy } = this.context;
    const { id } = question;
    const draft = draftOf(store.read(), question);
    save.draft = draft;
    const payload = buildAnswerPayload(question, draft);
    try {
      assertAnswerCanBeSaved(question, draft);
      store.dispatch({ type: 'answerSent', questionId: id, draft });
      const stored = await strategy().save(this.context, { question, draft, payload });
      if (stored) store.dispatch({ type: 'answerSaved', questionId: id, draft, ...stored });
      else store.dispatch({ type: 'saveHeldBack', key: id });
      return store.read().answers[id];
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
