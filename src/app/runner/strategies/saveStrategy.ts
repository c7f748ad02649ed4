/**
 * Where an execution is saved while it is filled, and how it is finished; `src/offline/README.md` compares the three
 * strategies. Callers need not know which kind of execution is open.
 *
 * What happens to photos and files:
 * - `phone`: the vault stores them, and they are sent with the whole execution. If the worker refuses the screen lock,
 *   they stay in the form, which says so, and `FileRecovery` keeps copies that outlive the app; the next unlock stores
 *   them.
 * - `created`: the browser's storage keeps them, without a screen lock. They are uploaded once the server knows the
 *   execution.
 * - `server`: as with `created`, but uploaded at once, or with the next connection.
 *
 * The same holds for signatures, but `server` uploads them directly if it can.
 */
import type { AnswerDraft, DraftFile } from '../../../form/filling/answerDraft';
import type { AnswerPayload } from '../../../form/records/executionRecords';
import type { FormQuestion } from '../../../form/records/formRecords';
import type { OfflineAnswerOperation } from '../../../offline/outbox/outboxRecords';
import type { MediaContext } from '../media/MediaSaving';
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
  /** The answer's entry in the outbox, if it has one. */
  operation?: OfflineAnswerOperation;
}

/** A photo or file that only the form holds. */
export type PickedFile = DraftFile & { file: File };

/** Files that are saved together. If the worker refuses the screen lock for one, the others don't ask for it again. */
export interface FileBatch {
  lockRefusal?: unknown;
}

export interface FinishOptions {
  /** Aborted if the worker goes on filling instead of waiting for the last uploads. */
  signal: AbortSignal;
  /** Dates that the worker has chosen for the next executions; undefined until they were asked. */
  schedules?: ChosenSchedule[];
}

export interface SaveStrategy {
  /** Whether changing pages and finishing need a connection. */
  needsServer: boolean;
  /** Whether the vault stores photos and files. While it is closed, `FileRecovery` copies them. */
  savesFilesInVault: boolean;

  /**
   * Called before the program saves something by itself. Rejects if that would need a connection, or a screen lock that
   * the worker has just refused.
   */
  prepareAutomaticSave(context: SavingContext): Promise<unknown>;

  /**
   * Returns null if nothing was saved, as the start location is missing or another user has answered. The screen then
   * explains why.
   */
  saveAnswer(context: SavingContext, answer: AnswerToSave): Promise<SaveOutcome | null>;
  /** Missing if the final observation is sent with the finish. Returns false if the start location is missing. */
  saveObservation?(context: SavingContext, text: string | null): Promise<boolean>;

  /** Returns false if the start location is missing. */
  saveFile(
    context: MediaContext,
    question: FormQuestion,
    file: PickedFile,
    batch: FileBatch,
  ): Promise<boolean>;
  fileFailureText(failure: unknown, kind: DraftFile['kind']): string;
  /** Returns false if the start location is missing. */
  saveSignature(context: MediaContext, question: FormQuestion, image: File): Promise<boolean>;
  /** Discards a file that was never saved, and its camera photo. */
  discardFile(context: MediaContext, file: DraftFile): Promise<unknown>;
  /** Returns why the saved item can't be removed, or null once it is removed. */
  removeMedia(context: MediaContext, questionId: string, item: SavedMedia): Promise<string | null>;
  /**
   * With `isLeaving`: whether the form would show every file when it is opened again. Otherwise: whether the files of
   * all visible questions are saved.
   */
  areAllFilesSaved(context: MediaContext, wish: { isLeaving: boolean }): Promise<boolean>;

  finish(services: RunnerServices, wish: FinishOptions): Promise<void>;
  /**
   * Cancels an execution that was created on this phone. If the server has it, only returns the server's id, by which
   * it must be cancelled there; otherwise null. Does nothing once `signal` is aborted.
   */
  cancelHere?(services: RunnerServices, signal: AbortSignal): Promise<string | null>;
}
