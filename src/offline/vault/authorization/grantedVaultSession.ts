/**
 * Runs vault transactions under the phone's offline grant, and renews the grant. Transactions don't wait for the new
 * grant: on a weak signal, the request can take longer than the app stays open.
 */
import { isFailureOfKind } from '../../../form/failureCodes';
import type { UnlockRecord } from '../../../native/tovalinOffline';
import { CodedError, errorCodeAndMessage, errorCodeOf } from '../../../text/data/codedErrors';
import type { GuardDeps, TransactionBody, VaultAccess, VaultSession } from './guard';
import { type OfflineContext, OfflineContextChangedError } from './offlineContext';
import { EnrollmentError } from './offlineGrantManager';

interface SessionGuard {
  isCurrent(): boolean;
  /**
   * Runs `task` after all earlier tasks, or directly after the running one if it is urgent. Fails if the session has
   * ended.
   */
  runExclusively<Result>(task: () => Promise<Result>, isUrgent?: boolean): Promise<Result>;
}

/** Some phones report a missing grant without a code, only as a missing file. */
const MISSING_GRANT_FILE = /FileNotFoundException|NoSuchFileException/i;

const RETRY_INTERVAL = 30_000;
const MANUAL_RETRY_INTERVAL = 1000;

/**
 * Error of a vault that couldn't be opened, but may open with a new grant. Has the code and message of the phone's own
 * error.
 */
class UnusableGrantError extends CodedError {
  constructor(override readonly cause: unknown) {
    super(errorCodeOf(cause), cause instanceof Error ? cause.message : String(cause));
  }
}

export class GrantedVaultSession implements VaultSession {
  /** The last request for a grant. Kept after its end, so that later callers get the same outcome. */
  private renewal?: Promise<void>;
  private isRenewing = false;
  private renewalFailedAt: number | null = null;
  /** Why the server has withdrawn this phone's grant; undefined once it has issued a new one. */
  private serverRefusal: unknown;
  /** How the last prompt for the screen lock failed; null after the user has passed it. */
  screenLockRefusal: unknown = null;

  constructor(
    readonly context: OfflineContext,
    private readonly deps: GuardDeps,
    private readonly guard: SessionGuard,
  ) {}

  isCurrent(): boolean {
    return this.guard.isCurrent();
  }

  assertCurrent(): void {
    if (!this.isCurrent()) throw new OfflineContextChangedError();
  }

  async transaction<Result>(access: VaultAccess, work: TransactionBody<Result>): Promise<Result> {
    this.assertCurrent();
    if (access === 'unlock' || access === 'confirmed') {
      const renewal = this.renewOfflineGrant(this.isGrantRequestRetryDue(access));
      if (this.serverRefusal) await renewal;
    }
    const { screenLockRefusal } = this;
    const attempt = () =>
      this.guard.runExclusively(
        () => this.runInOpenVault(access, work, screenLockRefusal),
        access === 'urgent',
      );
    try {
      return await attempt();
    } catch (failure) {
      if (!(failure instanceof UnusableGrantError)) throw failure;
      await this.renewOfflineGrant(true).catch((reason: unknown) => {
        // if the server couldn't issue a new grant, but hasn't refused it, reports that the old one has expired
        const isOutOfReach = reason instanceof EnrollmentError && !reason.isRefusal;
        throw isOutOfReach && isFailureOfKind(failure, 'grantRanOut') ? failure : reason;
      });
      return attempt();
    }
  }

  /** Without a connection, returns the outcome of the last request. */
  renewOfflineGrant(force: boolean): Promise<void> {
    if (!this.isRenewing && (force || !this.renewal) && this.deps.online()) {
      this.isRenewing = true;
      this.renewalFailedAt = null;
      this.renewal = this.requestAndStoreOfflineGrant().finally(() => {
        this.isRenewing = false;
      });
      // only notes the time: callers handle the failure themselves
      this.renewal.catch(() => {
        this.renewalFailedAt = performance.now();
      });
    }
    return this.renewal ?? Promise.resolve();
  }

  /** Throttles grant requests: a download runs a thousand transactions, too many requests for an overloaded server. */
  private isGrantRequestRetryDue(access: VaultAccess): boolean {
    if (this.renewalFailedAt === null) return false;
    const elapsed = performance.now() - this.renewalFailedAt;
    if (access === 'confirmed') return this.serverRefusal !== undefined || elapsed >= RETRY_INTERVAL;
    // after a refusal by the server, the user can retry after a second: the transactions of one screen share a request
    return this.serverRefusal !== undefined && elapsed >= MANUAL_RETRY_INTERVAL;
  }

  private async requestAndStoreOfflineGrant(): Promise<void> {
    const { grantManager, store } = this.deps;
    try {
      const grant = await grantManager.requestOfflineGrant(this);
      await this.guard.runExclusively(async () => {
        const wasOpen = store.activeUnlock(this.context) !== null;
        // in the background, the vault stays open under the old grant, as opening it anew might ask for the screen lock
        const staysOpen = wasOpen && !this.deps.isAppVisible();
        if (!staysOpen) await store.close();
        try {
          await grantManager.storeOfflineGrant(this, grant);
          this.serverRefusal = undefined;
        } finally {
          // if the vault can't be opened, the next transaction reports it
          if (wasOpen && !staysOpen) await this.openVault().catch(() => {});
        }
      });
    } catch (cause) {
      this.assertCurrent();
      const failure = new EnrollmentError(cause);
      if (failure.isRefusal) {
        await this.guard.runExclusively(async () => {
          this.serverRefusal = failure;
          await store.close();
          await grantManager.revokeRefusedGrants(this, cause);
        });
      }
      throw failure;
    }
  }

  private async runInOpenVault<Result>(
    access: VaultAccess,
    work: TransactionBody<Result>,
    knownRefusal: unknown,
  ): Promise<Result> {
    const { store } = this.deps;
    for (let isRetry = false; ; isRetry = true) {
      if (this.serverRefusal) throw this.serverRefusal;
      const unlock =
        store.activeUnlock(this.context) ?? (await this.openVaultIfAllowed(access, knownRefusal));
      let hasBegun = false;
      try {
        return await store.transaction(this.context, async (vault) => {
          hasBegun = true;
          this.assertCurrent();
          const result = await work(vault, unlock);
          this.assertCurrent();
          return result;
        });
      } catch (failure) {
        // if the phone has closed the vault by itself, opens it again and retries the transaction once
        const isLocked = isFailureOfKind(failure, 'vaultClosed');
        if (!isLocked || hasBegun || isRetry) throw failure;
      }
    }
  }

  private async openVaultIfAllowed(access: VaultAccess, knownRefusal: unknown): Promise<UnlockRecord> {
    const mayShowScreenLock = {
      local: false,
      urgent: false,
      resume: true,
      confirmed: this.screenLockRefusal === null,
      unlock: true,
    }[access];
    // the phone may ask for its screen lock, which nobody can pass while the app is in the background
    if (!mayShowScreenLock || !this.deps.isAppVisible()) throw new CodedError('OFFLINE_SCOPE_LOCKED');
    // the user has refused the screen lock while this transaction was waiting: don't ask again
    if (this.screenLockRefusal && this.screenLockRefusal !== knownRefusal) throw this.screenLockRefusal;
    const unlock = await this.openVault();
    if (access !== 'resume') this.deps.onUnlocked();
    return unlock;
  }

  private async openVault(): Promise<UnlockRecord> {
    await this.deps.grantManager.applyPendingRevocations();
    this.assertCurrent();
    try {
      const unlock = await this.deps.store.unlockPreviouslyAuthorized(this.context);
      this.screenLockRefusal = null;
      return unlock;
    } catch (failure) {
      this.screenLockRefusal = isFailureOfKind(failure, 'lockRefused') ? failure : null;
      const lacksGrant =
        isFailureOfKind(failure, 'grantMissing', 'grantRanOut') ||
        MISSING_GRANT_FILE.test(errorCodeAndMessage(failure));
      throw lacksGrant ? new UnusableGrantError(failure) : failure;
    }
  }
}
