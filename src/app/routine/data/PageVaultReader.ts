import { countClosedSystemPrompts } from '../../../native/systemPrompts';
import { mapRoutineOfflineError } from '../../../offline/routine/routineErrors';
import { offlineAuthorizationGuard } from '../../../offline/vault/authorizedVault';
import type { OfflineIdentity } from '../../../offline/vault/offlineAvailability';
import type { VaultReader } from './loadRoutineLists';
import { readWithOpenVault } from './readWithOpenVault';

/**
 * Reads records from the vault for a page. If the worker refuses the screen lock, doesn't prompt again until they ask
 * for the data: closing a prompt makes the page read again, which would open the next prompt.
 */
export class PageVaultReader implements VaultReader {
  /** Refusal of the screen lock that no longer counts, as the worker has asked for their data since. */
  private overruledRefusal: unknown = null;
  private closedPromptsAtResume = countClosedSystemPrompts();

  constructor(
    readonly identity: OfflineIdentity | null,
    readonly updateOfflineListStatus: VaultReader['updateOfflineListStatus'] = () => {},
  ) {}

  /** Call this when the worker asks for their data, to allow another prompt for the screen lock. */
  allowUnlockPrompt(): void {
    this.overruledRefusal = offlineAuthorizationGuard.screenLockRefusal;
  }

  /**
   * Allows another screen lock prompt when the worker returns to the app, but not if they only return from such a
   * prompt.
   */
  onAppResume(): void {
    const closed = countClosedSystemPrompts();
    if (closed === this.closedPromptsAtResume) this.allowUnlockPrompt();
    this.closedPromptsAtResume = closed;
  }

  readonly withOpenVault = async <Result>(
    identity: OfflineIdentity,
    read: () => Promise<Result>,
  ): Promise<Result> => {
    const { screenLockRefusal } = offlineAuthorizationGuard;
    const mayAskAgain = screenLockRefusal !== null && screenLockRefusal === this.overruledRefusal;
    try {
      return await readWithOpenVault(identity, mayAskAgain ? 'unlock' : 'confirmed', read);
    } catch (failure) {
      throw mapRoutineOfflineError(failure);
    }
  };
}
