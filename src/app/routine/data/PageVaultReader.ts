import { countClosedPrompts } from '../../../native/systemPrompts';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import { offlineAuthorizationGuard } from '../../../offline/vault/authorizedVault';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { VaultReader } from './listReads';
import { readUnlocked } from './unlockRetry';

/**
 * Reads the phone's records for a page. If the worker refuses the screen lock, it is only requested again once they ask
 * for their data: each closed prompt makes the page read again.
 */
export class PageVaultReader implements VaultReader {
  /** The refused screen lock that the worker has overruled by asking for their data. */
  private overruled: unknown = null;
  private closedAtReturn = countClosedPrompts();

  constructor(
    readonly identity: OfflineIdentity | null,
    readonly noteStatus: VaultReader['noteStatus'] = () => {},
  ) {}

  /** Call this when the worker asks for their data, to allow another prompt for the screen lock. */
  permitPrompt(): void {
    this.overruled = offlineAuthorizationGuard.screenLockRefusal;
  }

  /** Allows another prompt when the worker returns to the app, but not if they have only closed a prompt. */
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
