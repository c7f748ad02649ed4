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
  download(vaultSession: VaultSession, isNewEpoch: boolean): void;
  send(vaultSession: VaultSession): Promise<void>;
  onSettled(vaultSession: VaultSession): void;
  onFailure(vaultSession: VaultSession, state: 'unlock-required' | 'revalidation-required'): void;
}

/**
 * Milliseconds after which the grant is renewed, as it lasts for seven days and a shop's tablet may never lose its
 * connection.
 */
const MAX_EPOCH = 24 * 60 * 60_000;

/** Minimum pause in milliseconds between two renewals after a refusal, as the server may refuse the new grant, too. */
const REFUSAL_PAUSE = 10 * 60_000;

/** Time in which the connection, the user, the Portal and the rights stay the same. */
interface Epoch {
  vaultSession: VaultSession;
  begunAt: number;
  isStarted: boolean;
  isValidated: boolean;
  failure: 'unlock-required' | 'revalidation-required' | null;
}

export class OfflineRevalidationScheduler {
  private connectivity: Required<Connectivity> = { revision: -1, connected: false, foreground: false };
  private epoch: Epoch | null = null;
  private isRunning = false;
  private refusedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly deps: RevalidationDeps) {}

  /** Returns false if the status is outdated or malformed, and thus ignored. Call `startCycleIfDue` afterwards. */
  updateConnectivity({ revision = Number.NaN, connected, foreground }: Connectivity): boolean {
    const isNewer = Number.isSafeInteger(revision) && revision > this.connectivity.revision;
    if (!isNewer || connected === undefined || foreground === undefined) return false;
    const { connected: wasConnected, foreground: wasInFront } = this.connectivity;
    this.connectivity = { revision, connected, foreground };
    if (connected !== wasConnected) this.epoch = null;
    const epoch = this.updateEpoch();
    const isReturn = foreground && !wasInFront;
    if (isReturn && epoch?.isStarted && epoch.isValidated && !epoch.failure) {
      this.deps.download(epoch.vaultSession, false);
    }
    return true;
  }

  /** Starts a cycle if one is due. Call it also at intervals, as no event tells that a day is over. */
  run(): void {
    const epoch = this.updateEpoch();
    if (this.isRunning || !epoch || epoch.isStarted || !this.connectivity.foreground) return;
    epoch.isStarted = true;
    this.isRunning = true;
    void this.runCycle(epoch).finally(() => {
      this.isRunning = false;
      this.run();
    });
  }

  /** Repeats a failed cycle, as opening the vault has also brought a new grant. */
  retryAfterUnlock(): void {
    const epoch = this.updateEpoch();
    if (epoch?.failure) {
      epoch.failure = null;
      epoch.isStarted = false;
    }
    this.run();
  }

  /** Called when the server has refused a request because of the grant. */
  renewRefusedGrant(): void {
    if (isWithinLast(REFUSAL_PAUSE, this.refusedAt)) return;
    this.refusedAt = Date.now();
    this.epoch = null;
    this.run();
  }

  private async runCycle(epoch: Epoch): Promise<void> {
    const { deps } = this;
    const { vaultSession } = epoch;
    const isCurrent = () => this.updateEpoch() === epoch;
    try {
      if (!epoch.isValidated) await deps.validate();
      if (!isCurrent()) return;
      epoch.isValidated = true;
      if (!this.connectivity.foreground) {
        epoch.isStarted = false;
        return;
      }
      deps.download(vaultSession, true);
      await deps.send(vaultSession);
      if (vaultSession.isCurrent()) deps.onSettled(vaultSession);
    } catch (failure) {
      // after a change of the user or connection, the failure doesn't matter any more
      if (!isCurrent()) return;
      const isLocked = epoch.isValidated && isFailureOfKind(failure, 'vaultClosed');
      epoch.failure = isLocked ? 'unlock-required' : 'revalidation-required';
      deps.onFailure(vaultSession, epoch.failure);
    }
  }

  private updateEpoch(): Epoch | null {
    const vaultSession = this.connectivity.connected ? this.deps.vaultSession() : null;
    const isSame = vaultSession === (this.epoch?.vaultSession ?? null);
    if (!isSame || (this.epoch && !isWithinLast(MAX_EPOCH, this.epoch.begunAt))) {
      this.epoch = vaultSession && {
        vaultSession,
        begunAt: Date.now(),
        isStarted: false,
        isValidated: false,
        failure: null,
      };
    }
    return this.epoch;
  }
}

/** Also false if the clock was set back by more than that, as the age is unknown then. */
const isWithinLast = (milliseconds: number, since: number) => Math.abs(Date.now() - since) < milliseconds;
