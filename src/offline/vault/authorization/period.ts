/**
 * Runs transactions under the phone's offline grant, and requests a new one if none opens the vault. Transactions go on
 * under the old grant meanwhile: on a weak signal, a response can take longer than the app stays open.
 */
import { isFailureOfKind } from '../../../form/failureCodes';
import type { UnlockRecord } from '../../../native/tovalinOffline';
import { CodedError, errorCodeAndMessage, errorCodeOf } from '../../../text/data/codedErrors';
import { EnrollmentError } from './enrollment';
import type { AuthorizedWork, GuardDeps, OfflinePeriod, VaultAccess } from './guard';
import { type OfflineContext, OfflineContextChangedError } from './offlineContext';

interface Turns {
  isCurrent(): boolean;
  /**
   * Runs `task` after all earlier ones; an urgent one only waits for the running one. Fails if the session has ended.
   */
  runAlone<Result>(task: () => Promise<Result>, isUrgent?: boolean): Promise<Result>;
}

/** Some phones report a missing grant without a code, only as a missing file. */
const NO_GRANT_FILE = /FileNotFoundException|NoSuchFileException/i;

const RETRY_INTERVAL = 30_000;
const ONE_LOOK = 1000;

/** A failure that a new grant may repair. Has the code and message of the phone's own failure. */
class UnusableGrantError extends CodedError {
  constructor(override readonly cause: unknown) {
    super(errorCodeOf(cause), cause instanceof Error ? cause.message : String(cause));
  }
}

export class Period implements OfflinePeriod {
  /** The last request for a grant. Kept after its end, so that later callers get the same outcome. */
  private renewal?: Promise<void>;
  private isRenewing = false;
  private failedAt: number | null = null;
  /** Why the server has withdrawn this phone's grant; undefined again after the next one. */
  private refusal: unknown;
  /** How the last prompt for the screen lock failed; null after the user has passed it. */
  lockRefusal: unknown = null;

  constructor(
    readonly context: OfflineContext,
    private readonly deps: GuardDeps,
    private readonly turns: Turns,
  ) {}

  isCurrent(): boolean {
    return this.turns.isCurrent();
  }

  assertCurrent(): void {
    if (!this.isCurrent()) throw new OfflineContextChangedError();
  }

  async transaction<Result>(access: VaultAccess, work: AuthorizedWork<Result>): Promise<Result> {
    this.assertCurrent();
    if (access === 'unlock' || access === 'confirmed') {
      const renewal = this.renewGrant(this.isRetryDue(access));
      if (this.refusal) await renewal;
    }
    const { lockRefusal } = this;
    const attempt = () =>
      this.turns.runAlone(() => this.runUnlocked(access, work, lockRefusal), access === 'urgent');
    try {
      return await attempt();
    } catch (failure) {
      if (!(failure instanceof UnusableGrantError)) throw failure;
      await this.renewGrant(true).catch((reason: unknown) => {
        // an expired grant explains more than a failed request, unless the server has refused a new one
        const isOutOfReach = reason instanceof EnrollmentError && !reason.isRefusal;
        throw isOutOfReach && isFailureOfKind(failure, 'grantRanOut') ? failure : reason;
      });
      return attempt();
    }
  }

  /** Without a connection, returns the outcome of the last request. */
  renewGrant(force: boolean): Promise<void> {
    if (!this.isRenewing && (force || !this.renewal) && this.deps.online()) {
      this.isRenewing = true;
      this.failedAt = null;
      this.renewal = this.exchangeGrant().finally(() => {
        this.isRenewing = false;
      });
      // only notes the time: callers handle the failure themselves
      this.renewal.catch(() => {
        this.failedAt = performance.now();
      });
    }
    return this.renewal ?? Promise.resolve();
  }

  /** Throttles grant requests: a download runs a thousand transactions, too many requests for an overloaded server. */
  private isRetryDue(access: VaultAccess): boolean {
    if (this.failedAt === null) return false;
    const elapsed = performance.now() - this.failedAt;
    if (access === 'confirmed') return this.refusal !== undefined || elapsed >= RETRY_INTERVAL;
    // one screen runs several transactions, but when the user presses a button again, the server is asked again
    return this.refusal !== undefined && elapsed >= ONE_LOOK;
  }

  private async exchangeGrant(): Promise<void> {
    const { enrollment, store } = this.deps;
    try {
      const grant = await enrollment.requestGrant(this);
      await this.turns.runAlone(async () => {
        const wasOpen = store.activeUnlock(this.context) !== null;
        // opening the vault anew in the background might ask for the screen lock: it stays open under the old grant
        const staysOpen = wasOpen && !this.deps.isSeen();
        if (!staysOpen) await store.close();
        try {
          await enrollment.keepGrant(this, grant);
          this.refusal = undefined;
        } finally {
          // the next transaction reports this failure
          if (wasOpen && !staysOpen) await this.open().catch(() => {});
        }
      });
    } catch (cause) {
      this.assertCurrent();
      const failure = new EnrollmentError(cause);
      if (failure.isRefusal) {
        await this.turns.runAlone(async () => {
          this.refusal = failure;
          await store.close();
          await enrollment.withdrawGrant(this, cause);
        });
      }
      throw failure;
    }
  }

  private async runUnlocked<Result>(
    access: VaultAccess,
    work: AuthorizedWork<Result>,
    knownRefusal: unknown,
  ): Promise<Result> {
    const { store } = this.deps;
    for (let isRetry = false; ; isRetry = true) {
      if (this.refusal) throw this.refusal;
      const unlock = store.activeUnlock(this.context) ?? (await this.openFor(access, knownRefusal));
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
        // if the phone has closed the vault by itself meanwhile, it is opened again and the transaction retried, once
        const isLocked = isFailureOfKind(failure, 'vaultClosed');
        if (!isLocked || hasBegun || isRetry) throw failure;
      }
    }
  }

  private async openFor(access: VaultAccess, knownRefusal: unknown): Promise<UnlockRecord> {
    const mayAsk = {
      local: false,
      urgent: false,
      resume: true,
      confirmed: this.lockRefusal === null,
      unlock: true,
    }[access];
    // the phone may ask for its screen lock, which nobody can pass while the app is in the background
    if (!mayAsk || !this.deps.isSeen()) throw new CodedError('OFFLINE_SCOPE_LOCKED');
    // the user has refused the screen lock while this transaction was waiting: don't ask again
    if (this.lockRefusal && this.lockRefusal !== knownRefusal) throw this.lockRefusal;
    const unlock = await this.open();
    if (access !== 'resume') this.deps.onUnlocked();
    return unlock;
  }

  private async open(): Promise<UnlockRecord> {
    await this.deps.enrollment.carryOutRevocations();
    this.assertCurrent();
    try {
      const unlock = await this.deps.store.unlockPreviouslyAuthorized(this.context);
      this.lockRefusal = null;
      return unlock;
    } catch (failure) {
      this.lockRefusal = isFailureOfKind(failure, 'lockRefused') ? failure : null;
      const lacksGrant =
        isFailureOfKind(failure, 'grantMissing', 'grantRanOut') ||
        NO_GRANT_FILE.test(errorCodeAndMessage(failure));
      throw lacksGrant ? new UnusableGrantError(failure) : failure;
    }
  }
}
