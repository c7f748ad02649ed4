/**
 * What all operations on this phone's executions stand on: whose work it is, for how long it counts, and who has to
 * wait for whom. Sending and discarding one execution go one after the other, and so do the storing of its photos and its
 * finish, beside them; so do the sending and the tidying up of one person's queue.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import { canonicalJson } from '../../../text/data/canonicalJson';
import { CodedError } from '../../../text/data/codedErrors';
import type { IllustrationCache } from '../../illustrations/illustrationCache';
import type { mediaUploadTransport } from '../../transports/mediaTransports';
import type { probeRemovedExecutionStatus, sendDbFirst } from '../../transports/packageTransports';
import type { OfflinePeriod, VaultAccess } from '../../vault/authorization/guard';
import type { nativeMediaBridge } from '../../vault/nativeMediaBridge';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { assertGrantBinding, bindingFromGrant } from '../binding';
import type { FreezeIntents } from '../store/finishing';
import { ANY_EXECUTION, createLocalFirstStore, type LocalFirstStore } from '../store/localFirstStore';

export interface LocalFirstDeps {
  /** Whether this phone keeps executions of this person at all: only for the official servers. */
  supported(identity: OfflineIdentity): boolean;
  connected(): boolean;
  period(identity: OfflineIdentity): OfflinePeriod;
  /** Something changed on the phone; `settled` when the server took it. */
  changed(identity: OfflineIdentity, settled?: boolean): void;
  phone: Omit<typeof nativeMediaBridge, 'discardSessionCameraCapture'>;
  illustrations: IllustrationCache;
  /** Builds that reconcile fetch the server's answers to each execution of the day's download. */
  fetchBaseline?(job: LocalJob, executionId: string): Promise<void>;
  freezeIntents?: FreezeIntents;
  sendDbFirst: typeof sendDbFirst;
  probeRemovedExecutionStatus: typeof probeRemovedExecutionStatus;
  uploads: typeof mediaUploadTransport;
}

/** One piece of work, from its first look into the vault to its last word: valid in the period in which it began. */
export interface LocalJob {
  identity: OfflineIdentity;
  period: OfflinePeriod;
  /** Reads and writes while the vault is open, and fails with OFFLINE_SCOPE_LOCKED while it isn't. */
  store: LocalFirstStore;
  /** Opens the vault without a question, since what the worker has just entered would be lost. */
  savingStore: LocalFirstStore;
  /** For what comes from the server: asks it first whether the phone may still keep anything. */
  receivingStore: LocalFirstStore;
  /** The permission that goes with every request for local work. */
  grant(): Promise<string>;
  /** After each wait: is it still the same person's work, and is there still a line? */
  assertOnline(): void;
}

export class LocalWork {
  private readonly executions = new KeyedQueue();
  private readonly media = new KeyedQueue();
  private readonly people = new KeyedQueue();
  /** A download begins work a few times for each execution, always as the same person. */
  private readonly jobs = new WeakMap<OfflineIdentity, LocalJob>();

  constructor(readonly deps: LocalFirstDeps) {}

  begin(identity: OfflineIdentity): LocalJob {
    const period = this.deps.period(identity);
    const known = this.jobs.get(identity);
    const job = known?.period === period ? known : this.jobOf(identity, period);
    this.jobs.set(identity, job);
    return job;
  }

  private jobOf(identity: OfflineIdentity, period: OfflinePeriod): LocalJob {
    const { deps } = this;
    const storeWith = (access: VaultAccess) =>
      createLocalFirstStore({ identity, transaction: (work) => period.transaction(access, work) });
    return {
      identity,
      period,
      store: storeWith('local'),
      savingStore: storeWith('resume'),
      receivingStore: storeWith('confirmed'),
      grant: () =>
        period.transaction('confirmed', async (_, unlock) => {
          assertGrantBinding({ ...identity, ...bindingFromGrant(identity, unlock, ANY_EXECUTION) }, unlock);
          return unlock.grant;
        }),
      assertOnline() {
        period.assertCurrent();
        if (!deps.connected()) throw new CodedError('NETWORK_UNAVAILABLE');
      },
    };
  }

  /** Alone among the work on this execution that must not overlap. */
  onExecution<Result>(identity: OfflineIdentity, executionId: string, task: () => Promise<Result>) {
    return this.executions.run(canonicalExecutionKey(identity, executionId), task);
  }

  /**
   * Alone among what stores photos and files of this execution. Never waits for the server: on a slow line a draft is
   * on its way for minutes, and the app may die before. Whoever needs `onExecution` as well takes that first.
   */
  onMedia<Result>(identity: OfflineIdentity, executionId: string, task: () => Promise<Result>) {
    return this.media.run(canonicalExecutionKey(identity, executionId), task);
  }

  /** Alone among the work on this person's queue. */
  onQueue<Result>(identity: OfflineIdentity, task: () => Promise<Result>) {
    return this.people.run(canonicalIdentityKey(identity), task);
  }
}

export const canonicalIdentityKey = ({ serverId, usuarioId, empresaId }: OfflineIdentity) =>
  canonicalJson([serverId, usuarioId, empresaId]);

export const canonicalExecutionKey = (
  { serverId, usuarioId, empresaId }: OfflineIdentity,
  executionId: string,
) => canonicalJson([serverId, usuarioId, empresaId, executionId]);
