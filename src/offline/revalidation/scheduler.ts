/**
 * Decides when the phone renews its offline grant and sends what waits: once for each connection, again each day that
 * it lasts, and when the user, Portal or rights change, or the server refuses the grant. One cycle runs at a time;
 * changes during a cycle are handled when it ends.
 */
import { isFailureOfKind } from '../../form/failureCodes';
import type { Connectivity } from '../../native/events';
import type { VaultSession } from '../vault/authorization/guard';

interface RevalidationDeps {
  /** Null while no user is signed in who works offline. */
  vaultSession(): VaultSession | null;
  validate(): Promise<void>;
  /** Starts the downloads without waiting for them. */
  download(vaultSession: VaultSession, isNewPeriod: boolean): void;
  send(vaultSession: VaultSession): Promise<void>;
  onSettled(vaultSession: VaultSession): void;
  onFailure(vaultSession: VaultSession, state: 'unlock-required' | 'revalidation-required'): void;
}

/**
 * Milliseconds after which the grant is renewed, as it lasts for seven days and a shop's tablet may never lose its
 * connection.
 */
const MAX_PERIOD = 24 * 60 * 60_000;

/** Minimum pause in milliseconds between two renewals after a refusal, as the server may refuse the new grant, too. */
const REFUSAL_PAUSE = 10 * 60_000;

/** Time in which the connection, the user, the Portal and the rights stay the same. */
interface ConnectionPeriod {
  vaultSession: VaultSession;
  begunAt: number;
  isStarted: boolean;
  isValidated: boolean;
  failure: 'unlock-required' | 'revalidation-required' | null;
}

export class OfflineRevalidationScheduler {
  private connectivity: Required<Connectivity> = { revision: -1, connected: false, foreground: false };
  private period: ConnectionPeriod | null = null;
  private isRunning = false;
  private refusedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly deps: RevalidationDeps) {}

  /**
   * Returns false if the status is outdated or malformed, and thus ignored. Call `startRevalidationIfDue` afterwards.
   */
  updateConnectivity({ revision = Number.NaN, connected, foreground }: Connectivity): boolean {
    const isNewer = Number.isSafeInteger(revision) && revision > this.connectivity.revision;
    if (!isNewer || connected === undefined || foreground === undefined) return false;
    const { connected: wasConnected, foreground: wasInFront } = this.connectivity;
    this.connectivity = { revision, connected, foreground };
    if (connected !== wasConnected) this.period = null;
    const period = this.getOrStartConnectionPeriod();
    const isReturn = foreground && !wasInFront;
    if (isReturn && period?.isStarted && period.isValidated && !period.failure) {
      this.deps.download(period.vaultSession, false);
    }
    return true;
  }

  /** Call it also at intervals, as no event tells that a day is over. */
  startRevalidationIfDue(): void {
    const period = this.getOrStartConnectionPeriod();
    if (this.isRunning || !period || period.isStarted || !this.connectivity.foreground) return;
    period.isStarted = true;
    this.isRunning = true;
    void this.runRevalidation(period).finally(() => {
      this.isRunning = false;
      this.startRevalidationIfDue();
    });
  }

  /** Repeats a failed revalidation, as the vault is open again. */
  retryRevalidationAfterUnlock(): void {
    const period = this.getOrStartConnectionPeriod();
    if (period?.failure) {
      period.failure = null;
      period.isStarted = false;
    }
    this.startRevalidationIfDue();
  }

  /** Called when the server has refused a request because of the grant. */
  renewRefusedGrant(): void {
    if (isWithinLast(REFUSAL_PAUSE, this.refusedAt)) return;
    this.refusedAt = Date.now();
    this.period = null;
    this.startRevalidationIfDue();
  }

  private async runRevalidation(period: ConnectionPeriod): Promise<void> {
    const { deps } = this;
    const { vaultSession } = period;
    const isCurrent = () => this.getOrStartConnectionPeriod() === period;
    try {
      if (!period.isValidated) await deps.validate();
      if (!isCurrent()) return;
      period.isValidated = true;
      if (!this.connectivity.foreground) {
        period.isStarted = false;
        return;
      }
      deps.download(vaultSession, true);
      await deps.send(vaultSession);
      if (vaultSession.isCurrent()) deps.onSettled(vaultSession);
    } catch (failure) {
      // after a change of the user or connection, the failure doesn't matter any more
      if (!isCurrent()) return;
      const isLocked = period.isValidated && isFailureOfKind(failure, 'vaultClosed');
      period.failure = isLocked ? 'unlock-required' : 'revalidation-required';
      deps.onFailure(vaultSession, period.failure);
    }
  }

  private getOrStartConnectionPeriod(): ConnectionPeriod | null {
    const vaultSession = this.connectivity.connected ? this.deps.vaultSession() : null;
    const isSame = vaultSession === (this.period?.vaultSession ?? null);
    if (!isSame || (this.period && !isWithinLast(MAX_PERIOD, this.period.begunAt))) {
      this.period = vaultSession && {
        vaultSession,
        begunAt: Date.now(),
        isStarted: false,
        isValidated: false,
        failure: null,
      };
    }
    return this.period;
  }
}

/** Also false if the clock was set back by more than that, as the age is unknown then. */
const isWithinLast = (milliseconds: number, since: number) => Math.abs(Date.now() - since) < milliseconds;
