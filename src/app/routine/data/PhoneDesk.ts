import type { RoutineOfflineStatus } from '../../../offline/routine/routineCoordinator';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import type { RoutineOfflineError } from '../../../offline/routine/routinePermission';
import { isVaultOpen } from '../../../offline/vault/nativeOfflineStore';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { ReadingDesk } from './listReads';
import { readUnlocked } from './unlockRetry';

interface Hearers {
  noteStatus(status: RoutineOfflineStatus | null): void;
  noteWords(words: object | null): void;
}

/**
 * The phone's records as one visit to the page reads them. A screen lock that the worker has refused is not asked
 * for again before they want it: the page reads anew whenever it is looked at, and the question itself covers it.
 */
export class PhoneDesk implements ReadingDesk {
  private mayPrompt = false;
  private refusal: RoutineOfflineError | null = null;
  readonly noteStatus: Hearers['noteStatus'];
  readonly noteWords: Hearers['noteWords'];

  constructor(
    readonly identity: OfflineIdentity | null,
    { noteStatus, noteWords }: Hearers,
  ) {
    this.noteStatus = noteStatus;
    this.noteWords = noteWords;
  }

  /** The worker wants their data: the phone may ask again. */
  permitPrompt(): void {
    this.mayPrompt = true;
    this.refusal = null;
  }

  takePromptPermit(): boolean {
    const { mayPrompt } = this;
    this.mayPrompt = false;
    return mayPrompt;
  }

  readonly unlocked = async <Result>(
    identity: OfflineIdentity,
    read: () => Promise<Result>,
  ): Promise<Result> => {
    if (this.refusal && !isVaultOpen(identity)) throw this.refusal;
    try {
      const result = await readUnlocked(identity, read);
      this.refusal = null;
      return result;
    } catch (failure) {
      const error = mapRoutineOfflineError(failure);
      if (error.unlockRequired) this.refusal = error;
      throw error;
    }
  };
}
