/**
 * Authorisation guard of the vault. Gives all stores their transactions, and runs one at a time. When user, Portal or
 * permissions change, closes the vault at once, and stores nothing that began before.
 */
import type { NativeScope, UnlockRecord } from '../../../native/tovalinOffline';
import type { NativeOfflineStore } from '../transactions/nativeVault';
import { SerialQueue } from '../transactions/serialQueue';
import type { VaultTransaction } from '../transactions/vaultTransaction';
import { GrantedVaultSession } from './grantedVaultSession';
import { type OfflineContext, OfflineContextChangedError } from './offlineContext';

/**
 * What a transaction may do to open a closed vault. While the app is in the background, none asks for the screen lock.
 */
export type VaultAccess =
  /** Doesn't open the vault: fails with OFFLINE_SCOPE_LOCKED while it is closed. */
  | 'local'
  /** For what the user has just entered: may ask for the screen lock, even after a refusal. Fires no unlock event. */
  | 'resume'
  /**
   * May ask for the screen lock. Requests a new grant from the server, once per vault session and again after a
   * refusal.
   */
  | 'unlock'
  /**
   * As 'unlock', for background work that has just reached the server: retries a failed grant request, but doesn't ask
   * for the screen lock again after the user has refused it.
   */
  | 'confirmed'
  /** As 'local', but runs before all waiting transactions, such as those of a download. */
  | 'urgent';

/** Must use the vault only through `vault`: awaiting another transaction would be a deadlock. */
export type TransactionBody<Result> = (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>;

/**
 * Access to the vault for one server, user, Portal, login and set of permissions. Ends when one of them changes: what
 * began before is not stored any more. Until then, all callers get the same object.
 */
export interface VaultSession {
  readonly context: OfflineContext;
  isCurrent(): boolean;
  /** Throws OfflineContextChangedError once the vault session has ended. */
  assertCurrent(): void;
  /** Stores all writes of `work` if it succeeds, and none if it fails. */
  transaction<Result>(access: VaultAccess, work: TransactionBody<Result>): Promise<Result>;
}

interface GrantManager {
  requestOfflineGrant(vaultSession: VaultSession): Promise<string>;
  storeOfflineGrant(vaultSession: VaultSession, grant: string): Promise<void>;
  revokeRefusedGrants(vaultSession: VaultSession, refusal: unknown): Promise<void>;
  applyPendingRevocations(): Promise<void>;
}

export interface GuardDeps {
  store: NativeOfflineStore;
  grantManager: GrantManager;
  /** Null while the vault can't be used, as before the login. */
  context(): OfflineContext | null;
  online(): boolean;
  /** Whether the app is in the foreground, where the user can pass the screen lock. */
  isAppVisible(): boolean;
  /** Called after the vault was opened, except with the access 'resume'. */
  onUnlocked(): void;
}

export class OfflineAuthorizationGuard {
  private readonly queue = new SerialQueue('authorization guard');
  private activeSession: GrantedVaultSession | null = null;
  /**
   * Resolves when the vault is closed after the last change of user, Portal or permissions. New transactions wait for
   * it. Never rejects.
   */
  private closed: Promise<unknown> = Promise.resolve();

  constructor(private readonly deps: GuardDeps) {}

  /**
   * Must be called when user, Portal or permissions may have changed. New transactions wait until `afterClose` has
   * ended.
   */
  contextChanged(afterClose?: () => Promise<void>): void {
    this.updateActiveVaultSession();
    if (afterClose) this.closed = Promise.allSettled([this.closed.then(afterClose)]);
  }

  /** Returns the current vault session. Throws if the scope isn't that of the signed-in user. */
  vaultSession({ serverId, usuarioId, empresaId }: NativeScope): VaultSession {
    const vaultSession = this.requireActiveVaultSession();
    const { context } = vaultSession;
    if (serverId !== context.serverId || usuarioId !== context.usuarioId || empresaId !== context.empresaId) {
      throw new OfflineContextChangedError();
    }
    return vaultSession;
  }

  /**
   * Requests a new grant from the server; without `force`, only if this vault session hasn't requested one yet.
   * Simultaneous callers share the request.
   */
  async validate(force = false): Promise<void> {
    await this.requireActiveVaultSession().renewOfflineGrant(force);
  }

  /** How the last prompt for the screen lock failed; null after the user has passed it. */
  get screenLockRefusal(): unknown {
    return this.activeSession?.screenLockRefusal ?? null;
  }

  private requireActiveVaultSession(): GrantedVaultSession {
    const vaultSession = this.updateActiveVaultSession();
    if (!vaultSession) throw new OfflineContextChangedError();
    return vaultSession;
  }

  private updateActiveVaultSession(): GrantedVaultSession | null {
    const context = this.deps.context();
    if (context?.key !== this.activeSession?.context.key) {
      this.activeSession = context && this.createVaultSession(context);
      this.closed = Promise.all([this.closed, this.deps.store.close()]);
    }
    return this.activeSession;
  }

  private createVaultSession(context: OfflineContext): GrantedVaultSession {
    const vaultSession: GrantedVaultSession = new GrantedVaultSession(context, this.deps, {
      isCurrent: () => this.updateActiveVaultSession() === vaultSession,
      runExclusively: (task, isUrgent) =>
        this.queue.enqueueOperation(async () => {
          await this.closed;
          vaultSession.assertCurrent();
          try {
            return await task();
          } finally {
            // if the vault session has ended meanwhile, this error replaces the task's result or failure
            vaultSession.assertCurrent();
          }
        }, isUrgent),
    });
    return vaultSession;
  }
}
