/**
 * Work in the vault during one period: under which grant it is done, and what happens when the phone has none that
 * opens the vault. The server is asked for a new grant beside the work, which goes on under the old one meanwhile: on
 * a weak signal a response can take longer than the app lives.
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
   * Begins when all earlier work has ended, or only what is under way. Fails in the task's place once the period is over.
   */
  runAlone<Result>(task: () => Promise<Result>, isUrgent?: boolean): Promise<Result>;
}

/** Some phones have no code for a grant that they never got. */
const NO_GRANT_FILE = /FileNotFoundException|NoSuchFileException/i;

const RETRY_INTERVAL = 30_000;
const ONE_LOOK = 1000;

/** To those who call, it is the phone's own failure. */
class UnusableGrantError extends CodedError {
  constructor(override readonly cause: unknown) {
    super(errorCodeOf(cause), cause instanceof Error ? cause.message : String(cause));
  }
}

export class Period implements OfflinePeriod {
  /** The last time that the server was asked. Whoever awaits it learns how it ended, also long afterwards. */
  private renewal?: Promise<void>;
  private isRenewing = false;
  private failedAt: number | null = null;
  /** Why the server no longer allows any work on this phone; until it grants it again. */
  private refusal: unknown;
  /** How the last question for the screen lock failed; null once it was passed. */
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
        // unless the server refuses, a grant that has run out is the reason to tell
        const isOutOfReach = reason instanceof EnrollmentError && !reason.isRefusal;
        throw isOutOfReach && isFailureOfKind(failure, 'grantRanOut') ? failure : reason;
      });
      return attempt();
    }
  }

  /** Without a connection, ends as the last try did. */
  renewGrant(force: boolean): Promise<void> {
    if (!this.isRenewing && (force || !this.renewal) && this.deps.online()) {
      this.isRenewing = true;
      this.failedAt = null;
      this.renewal = this.exchangeGrant().finally(() => {
        this.isRenewing = false;
      });
      // those whom the failure concerns await it as well
      this.renewal.catch(() => {
        this.failedAt = performance.now();
      });
    }
    return this.renewal ?? Promise.resolve();
  }

  /** A download works in the vault a thousand times: it must not ask a crowded server as often. */
  private isRetryDue(access: VaultAccess): boolean {
    if (this.failedAt === null) return false;
    const elapsed = performance.now() - this.failedAt;
    if (access === 'confirmed') return this.refusal !== undefined || elapsed >= RETRY_INTERVAL;
    // one screen looks into the vault several times; whoever presses the button anew wants the server's present word
    return this.refusal !== undefined && elapsed >= ONE_LOOK;
  }

  private async exchangeGrant(): Promise<void> {
    const { enrollment, store } = this.deps;
    try {
      const grant = await enrollment.requestGrant(this);
      await this.turns.runAlone(async () => {
        const wasOpen = store.activeUnlock(this.context) !== null;
        // opened anew out of sight, it might ask for the screen lock: it goes on under the grant of before
        const staysOpen = wasOpen && !this.deps.isSeen();
        if (!staysOpen) await store.close();
        try {
          await enrollment.keepGrant(this, grant);
          this.refusal = undefined;
        } finally {
          // whoever needs the vault next meets the same failure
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
        // the phone may have closed the vault by itself since it was opened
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
    // the phone may ask for its screen lock, which nobody can pass out of sight
    if (!mayAsk || !this.deps.isSeen()) throw new CodedError('OFFLINE_SCOPE_LOCKED');
    // whoever refuses has refused all who were waiting by then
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
