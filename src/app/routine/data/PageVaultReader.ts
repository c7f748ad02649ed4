import { countClosedPrompts } from '../../../native/systemPrompts';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import { offlineAuthorizationGuard } from '../../../offline/vault/authorizedVault';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { VaultReader } from './listReads';
import { readUnlocked } from './unlockRetry';

/**
 * The phone's records as one visit to the page reads them. A screen lock that the worker has refused, whoever asked
 * for it, is not asked for again before they want it: the page reads anew whenever it is looked at, and the question
 * itself covers it.
 */
export class PageVaultReader implements VaultReader {
  /** The refusal that no longer counts. */
  private overruled: unknown = null;
  private closedAtReturn = countClosedPrompts();

  constructor(
    readonly identity: OfflineIdentity | null,
    readonly noteStatus: VaultReader['noteStatus'] = () => {},
  ) {}

  /** The worker wants their data: the phone may ask again. */
  permitPrompt(): void {
    this.overruled = offlineAuthorizationGuard.screenLockRefusal;
  }

  /** The worker is back in the app, which is a wish as well unless a question has covered it. */
  noteReturn(): void {
    const closed = countClosedPrompts();
    if (closed === this.closedAtReturn) this.permitPrompt();
    this.closedAtReturn = closed;
  }

  readonly unlocked = async <Result>(
    identity: OfflineIdentity,
    read: () => Promise<Result>,
  ): Promise<Result> => {
    const { screenLockRefusal } = offlineAuthorizationGuard;
    const mayAskAgain = screenLockRefusal !== null && screenLockRefusal === this.overruled;
    try {
      return await readUnlocked(identity, mayAskAgain ? 'unlock' : 'confirmed', read);
    } catch (failure) {
      throw mapRoutineOfflineError(failure);
    }
  };
}
