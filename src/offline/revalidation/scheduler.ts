/**
 * Decides when the phone renews its permission to work offline and sends what was done meanwhile: once for each
 * stretch of connection, of which a long one ends with the day, and anew when another person, Portal or set of rights
 * takes over, or when the server refuses the permission. One cycle runs at a time; what happens meanwhile is looked at
 * when it ends.
 */
import { isFailureOfKind } from '../../form/failureCodes';
import type { Connectivity } from '../../native/events';
import type { OfflinePeriod } from '../vault/authorization/guard';

interface RevalidationDeps {
  /** Null while nobody is signed in who works without a connection. */
  period(): OfflinePeriod | null;
  validate(): Promise<void>;
  /** Starts the downloads, for which nobody waits. */
  download(period: OfflinePeriod, isNewEpoch: boolean): void;
  send(period: OfflinePeriod): Promise<void>;
  onSettled(period: OfflinePeriod): void;
  onFailure(period: OfflinePeriod, state: 'unlock-required' | 'revalidation-required'): void;
}

/** A grant lasts for seven days, and the tablet of a shop may never lose its connection. */
const LONGEST_EPOCH = 24 * 60 * 60_000;

/** A server that refuses the new grant as well must not be asked for another one all the time. */
const REFUSAL_PAUSE = 10 * 60_000;

/** One stretch of connection within one period. */
interface Epoch {
  period: OfflinePeriod;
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

  /** False for a status that is out of date or malformed, and so is ignored. `run` has to follow. */
  accept({ revision = Number.NaN, connected, foreground }: Connectivity): boolean {
    const isNewer = Number.isSafeInteger(revision) && revision > this.connectivity.revision;
    if (!isNewer || connected === undefined || foreground === undefined) return false;
    const { connected: wasConnected, foreground: wasInFront } = this.connectivity;
    this.connectivity = { revision, connected, foreground };
    if (connected !== wasConnected) this.epoch = null;
    const epoch = this.followEpoch();
    const isReturn = foreground && !wasInFront;
    if (isReturn && epoch?.isStarted && epoch.isValidated && !epoch.failure) {
      this.deps.download(epoch.period, false);
    }
    return true;
  }

  /** Starts a cycle if one is due. To be called also now and then, for nothing else tells that a day is over. */
  run(): void {
    const epoch = this.followEpoch();
    if (this.isRunning || !epoch || epoch.isStarted || !this.connectivity.foreground) return;
    epoch.isStarted = true;
    this.isRunning = true;
    void this.runCycle(epoch).finally(() => {
      this.isRunning = false;
      this.run();
    });
  }

  /** The vault was opened, so the phone has a grant again: what has stopped for want of either goes on. */
  retryAfterUnlock(): void {
    const epoch = this.followEpoch();
    if (epoch?.failure) {
      epoch.failure = null;
      epoch.isStarted = false;
    }
    this.run();
  }

  /** The server has refused a request for the sake of the grant: with a new one, the same is sent again. */
  grantRefused(): void {
    if (isWithin(REFUSAL_PAUSE, this.refusedAt)) return;
    this.refusedAt = Date.now();
    this.epoch = null;
    this.run();
  }

  private async runCycle(epoch: Epoch): Promise<void> {
    const { deps } = this;
    const { period } = epoch;
    const isCurrent = () => this.followEpoch() === epoch;
    try {
      if (!epoch.isValidated) await deps.validate();
      if (!isCurrent()) return;
      epoch.isValidated = true;
      if (!this.connectivity.foreground) {
        epoch.isStarted = false;
        return;
      }
      deps.download(period, true);
      await deps.send(period);
      if (period.isCurrent()) deps.onSettled(period);
    } catch (failure) {
      // whatever fails behind a change concerns nobody any more
      if (!isCurrent()) return;
      const isLocked = epoch.isValidated && isFailureOfKind(failure, 'vaultClosed');
      epoch.failure = isLocked ? 'unlock-required' : 'revalidation-required';
      deps.onFailure(period, epoch.failure);
    }
  }

  private followEpoch(): Epoch | null {
    const period = this.connectivity.connected ? this.deps.period() : null;
    const isSame = period === (this.epoch?.period ?? null);
    if (!isSame || (this.epoch && !isWithin(LONGEST_EPOCH, this.epoch.begunAt))) {
      this.epoch = period && {
        period,
        begunAt: Date.now(),
        isStarted: false,
        isValidated: false,
        failure: null,
      };
    }
    return this.epoch;
  }
}

/** Also false when the clock was set back: then nobody knows how long it has been. */
const isWithin = (milliseconds: number, since: number) => Math.abs(Date.now() - since) < milliseconds;
