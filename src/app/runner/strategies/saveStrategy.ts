/**
 * How an execution is kept while it is filled, and what its finish does; `src/offline/README.md` compares the three. Whoever
 * saves, keeps, removes or finishes asks the road that the runner holds, and need not know what kind of execution is open.
 *
 * What becomes of a photo, or a file:
 * - `phone`: the vault keeps it, and it is sent with the whole execution. When the worker refuses the screen lock, it stays
 *   in the form, which says so, and `FileRecovery` keeps a copy that outlives the app; the next unlock stores it.
 * - `created`: the browser's storage keeps it, for which nobody is asked to unlock anything. It is sent once the server
 *   knows the execution.
 * - `server`: as on `created`, and sent at once, or with the next connection.
 *
 * A signature takes the same way, but goes straight to the server on the `server` road, if that can be reached.
 */
import type { AnswerDraft, DraftFile } from '../../../form/filling/answerDraft';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { MediaContext } from '../media/MediaKeeping';
import type { RunnerAnswer } from '../opened/openedExecution';
import type { ChosenSchedule } from '../opened/runnerServer';
import type { RunnerServices } from '../opened/runnerServices';
import type { SavingContext } from '../saving/answerSaving';
import type { SavedMedia } from '../state/questionMedia';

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

/** A photo or file that only the form has. */
export type PickedFile = DraftFile & { file: File };

/** Files that are kept together: whoever has refused the screen lock for one isn't asked again for the next. */
export interface Batch {
  lockRefusal?: unknown;
}

export interface FinishWish {
  /** The worker would rather go on filling than wait for the last photos. */
  signal: AbortSignal;
  /** Undefined until the worker was asked for them. */
  schedules?: ChosenSchedule[];
}

export interface SaveStrategy {
  /** Its pages are turned, and it is finished, only while the server can be reached. */
  needsServer: boolean;
  /** The vault may be closed when a photo or file comes: until it has them, `FileRecovery` copies them. */
  keepsFilesInVault: boolean;

  /**
   * Asked before the program saves something by itself. Fails while that would need a connection, or a screen lock that
   * the worker has just refused to pass.
   */
  reach(context: SavingContext): Promise<unknown>;

  /** Returns null when the start position is missing: nothing was saved, and a dialog says why. */
  save(context: SavingContext, answer: AnswerToSave): Promise<SaveOutcome | null>;
  /** Missing where the closing remark travels with the finish. Returns false when the start position is missing. */
  saveObservation?(context: SavingContext, text: string | null): Promise<boolean>;

  /** Returns false when the start position is missing. */
  keepFile(context: MediaContext, question: FormQuestion, file: PickedFile, batch: Batch): Promise<boolean>;
  /** What people read when that has failed. */
  fileFailureText(failure: unknown, kind: DraftFile['kind']): string;
  /** Returns false when the start position is missing. */
  keepSignature(context: MediaContext, question: FormQuestion, image: File): Promise<boolean>;
  /** The worker has given up a file that was never kept: the camera may hold it, too. */
  forgetFile(context: MediaContext, file: DraftFile): Promise<unknown>;
  /** Returns why a kept photo, file or signature has to stay, or null once it is removed. */
  removeMedia(context: MediaContext, questionId: string, item: SavedMedia): Promise<string | null>;
  /** Whether the next visit would find every photo and file; for a finish, whether all are kept that anybody asks for. */
  hasAllFiles(context: MediaContext, wish: { isLeaving: boolean }): Promise<boolean>;

  finish(services: RunnerServices, wish: FinishWish): Promise<void>;
  /**
   * Where the server may know the execution by another id, or not at all: returns that id, or null when the execution is
   * cancelled with that already. Does nothing once the worker has stopped waiting for its turn.
   */
  cancelHere?(services: RunnerServices, signal: AbortSignal): Promise<string | null>;
}
