/**
 * Dependencies and locks of all operations on this phone's executions. Three kinds of locks run tasks one after the
 * other: for sending and discarding an execution, for storing its media and finishing it, and for syncing and cleaning
 * up a user's queue.
 */
import { KeyedQueue } from '../../../client/keyedQueue';
import { canonicalJson } from '../../../text/data/canonicalJson';
import { CodedError } from '../../../text/data/codedErrors';
import type { IllustrationCache } from '../../illustrations/illustrationCache';
import type { mediaUploadTransport } from '../../transports/mediaTransports';
import type { probeRemovedExecutionStatus, sendDbFirst } from '../../transports/packageTransports';
import type { VaultAccess, VaultSession } from '../../vault/authorization/guard';
import type { nativeMediaBridge } from '../../vault/nativeMediaBridge';
import type { OfflineIdentity } from '../../vault/offlineAvailability';
import { assertGrantBinding, bindingFromGrant } from '../binding';
import type { FreezeIntents } from '../store/finishing';
import { ANY_EXECUTION, createLocalFirstStore, type LocalFirstStore } from '../store/localFirstStore';

export interface LocalFirstDeps {
  /** Whether the phone can store executions of this user, which only the official servers allow. */
  supported(identity: OfflineIdentity): boolean;
  connected(): boolean;
  vaultSession(identity: OfflineIdentity): VaultSession;
  /** Called after changes on the phone, with `settled` if an execution was sent or discarded. */
  changed(identity: OfflineIdentity, settled?: boolean): void;
  phone: Omit<typeof nativeMediaBridge, 'discardSessionCameraCapture'>;
  illustrations: IllustrationCache;
  freezeIntents?: FreezeIntents;
  sendDbFirst: typeof sendDbFirst;
  probeRemovedExecutionStatus: typeof probeRemovedExecutionStatus;
  uploads: typeof mediaUploadTransport;
}

/** Access to the vault and the server for one user. Valid only in the vault session in which it was created. */
export interface StoreAccess {
  identity: OfflineIdentity;
  vaultSession: VaultSession;
  /** Fails with OFFLINE_SCOPE_LOCKED if the vault is closed. */
  store: LocalFirstStore;
  /** For saving what the worker enters: opens a closed vault, so that no input is lost. */
  savingStore: LocalFirstStore;
  /** For data from the server: opens a closed vault, unless the worker has refused the screen lock. */
  receivingStore: LocalFirstStore;
  /** As `store`, but runs before all waiting transactions. */
  urgentStore: LocalFirstStore;
  /** Returns the offline grant, which is sent with every request. */
  grant(): Promise<string>;
  /** To be called after each `await`: throws if the user has changed or the connection is lost. */
  assertOnline(): void;
}

export class LocalWork {
  private readonly executions = new KeyedQueue();
  private readonly media = new KeyedQueue();
  private readonly queues = new KeyedQueue();
  /** Cached, as a download needs the access several times for each execution. */
  private readonly cachedAccess = new WeakMap<OfflineIdentity, StoreAccess>();

  constructor(readonly deps: LocalFirstDeps) {}

  getStoreAccess(identity: OfflineIdentity): StoreAccess {
    const vaultSession = this.deps.vaultSession(identity);
    const known = this.cachedAccess.get(identity);
    const storeAccess =
      known?.vaultSession === vaultSession ? known : this.createStoreAccess(identity, vaultSession);
    this.cachedAccess.set(identity, storeAccess);
    return storeAccess;
  }

  private createStoreAccess(identity: OfflineIdentity, vaultSession: VaultSession): StoreAccess {
    const { deps } = this;
    const storeWith = (access: VaultAccess) =>
      createLocalFirstStore({ identity, transaction: (work) => vaultSession.transaction(access, work) });
    return {
      identity,
      vaultSession,
      store: storeWith('local'),
      savingStore: storeWith('resume'),
      receivingStore: storeWith('confirmed'),
      urgentStore: storeWith('urgent'),
      grant: () =>
        vaultSession.transaction('confirmed', async (_, unlock) => {
          assertGrantBinding({ ...identity, ...bindingFromGrant(identity, unlock, ANY_EXECUTION) }, unlock);
          return unlock.grant;
        }),
      assertOnline() {
        vaultSession.assertCurrent();
        if (!deps.connected()) throw new CodedError('NETWORK_UNAVAILABLE');
      },
    };
  }

  /** Runs the task under the lock for sending or discarding the execution. */
  withExecutionLock<Result>(identity: OfflineIdentity, executionId: string, task: () => Promise<Result>) {
    return this.executions.runAfterPreviousTasks(canonicalExecutionKey(identity, executionId), task);
  }

  /**
   * Runs the task under the lock for the execution's media. The task must not wait for the server: on a slow connection
   * a draft takes minutes, and the app may be killed meanwhile. Tasks that need both locks take that of
   * `withExecutionLock` first.
   */
  withMediaLock<Result>(identity: OfflineIdentity, executionId: string, task: () => Promise<Result>) {
    return this.media.runAfterPreviousTasks(canonicalExecutionKey(identity, executionId), task);
  }

  withQueueLock<Result>(identity: OfflineIdentity, task: () => Promise<Result>) {
    return this.queues.runAfterPreviousTasks(canonicalIdentityKey(identity), task);
  }
}

export const canonicalIdentityKey = ({ serverId, usuarioId, empresaId }: OfflineIdentity) =>
  canonicalJson([serverId, usuarioId, empresaId]);

export const canonicalExecutionKey = (
  { serverId, usuarioId, empresaId }: OfflineIdentity,
  executionId: string,
) => canonicalJson([serverId, usuarioId, empresaId, executionId]);
