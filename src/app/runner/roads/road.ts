/**
 * How an execution is kept while it is filled, and what its finish does; `src/offline/README.md` compares the three.
 * Whoever saves or finishes asks the road that the runner holds, and need not know what kind of execution is open.
 */
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { RunnerAnswer } from '../opened/openedExecution';
import type { RunnerHands } from '../opened/runnerHands';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { SavingContext } from '../saving/answerSaving';

export interface AnswerToSave {
  question: FormQuestion;
  draft: AnswerDraft;
  payload: AnswerPayload;
}

export interface SaveOutcome {
  answer: RunnerAnswer;
  /** How it travels to the server, when it does so by itself. */
  operation?: OfflineAnswerOperation;
}

export interface FinishWish {
  /** The worker would rather go on filling than wait for the last photos. */
  signal: AbortSignal;
  /** Undefined until the worker was asked for them. */
  schedules?: ChosenSchedule[];
}

export interface Road {
  /** Its pages are turned, and it is finished, only while the server can be reached. */
  needsServer: boolean;
  /** Returns null when the start position is missing: nothing was saved, and a dialog says why. */
  save(context: SavingContext, answer: AnswerToSave): Promise<SaveOutcome | null>;
  /** Missing where the closing remark travels with the finish. Answers false when the start position is missing. */
  saveObservation?(context: SavingContext, text: string | null): Promise<boolean>;
  finish(hands: RunnerHands, wish: FinishWish): Promise<void>;
  /**
   * Where the server may know the execution by another id, or not at all: answers that id, or null when the execution
   * is cancelled with that already. Does nothing once the worker has stopped waiting for its turn.
   */
  cancelHere?(hands: RunnerHands, signal: AbortSignal): Promise<string | null>;
}
