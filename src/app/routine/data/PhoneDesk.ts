import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { ReadingDesk } from './listReads';
import { readUnlocked } from './unlockRetry';

/**
 * The phone's records as one visit to the page reads them. A screen lock that the worker has refused, whoever asked
 * for it, is not asked for again before they want it: the page reads anew whenever it is looked at, and the question
 * itself covers it.
 */
export class PhoneDesk implements ReadingDesk {
  private isUnlockWanted = false;

  constructor(
    readonly identity: OfflineIdentity | null,
    readonly noteStatus: ReadingDesk['noteStatus'] = () => {},
  ) {}

  /** The worker wants their data: the phone may ask again. */
  permitPrompt(): void {
    this.isUnlockWanted = true;
  }

  readonly unlocked = async <Result>(
    identity: OfflineIdentity,
    read: () => Promise<Result>,
  ): Promise<Result> => {
    const access = this.isUnlockWanted ? 'unlock' : 'confirmed';
    this.isUnlockWanted = false;
    try {
      return await readUnlocked(identity, access, read);
    } catch (failure) {
      throw mapRoutineOfflineError(failure);
    }
  };
}
