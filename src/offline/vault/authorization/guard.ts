/**
 * Every store works in the vault through this guard. It hands out the present period, to which all work is tied, and
 * lets one thing happen at a time. A change of context closes the vault at once, and nothing that began before it is
 * stored after it.
 */
import type { NativeScope, UnlockRecord } from '../../../native/tovalinOffline';
import type { NativeOfflineStore } from '../transactions/nativeVault';
import { SerialQueue } from '../transactions/serialQueue';
import type { VaultTransaction } from '../transactions/vaultTransaction';
import { type OfflineContext, OfflineContextChangedError } from './offlineContext';
import { Period } from './period';

/** How far a transaction may go to get into the vault. While the app is out of sight, nobody is asked for anything. */
export type VaultAccess =
  /** Nobody is asked for anything: fails with OFFLINE_SCOPE_LOCKED while the vault is closed. */
  | 'local'
  /** For what the user has just entered: the phone asks for its screen lock each time. The vault is opened silently. */
  | 'resume'
  /**
   * The server is asked once for each period, and again after a refusal; the phone may ask for its screen lock.
   */
  | 'unlock'
  /**
   * As 'unlock', for work that the program begins by itself. The server has just been reached, so a validation that
   * failed is tried again; a screen lock that the user has just refused to pass is not.
   */
  | 'confirmed'
  /** As 'local', for whoever must not wait behind a download: begins before all that waits. */
  | 'urgent';

/** May wait for nothing that needs the vault but what it is handed. */
export type AuthorizedWork<Result> = (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>;

/**
 * The time during which server, person, Portal, sign-in and rights stay the same. What began in it is never stored
 * after it. As long as it lasts, everybody gets the same object.
 */
export interface OfflinePeriod {
  readonly context: OfflineContext;
  isCurrent(): boolean;
  /** Throws OfflineContextChangedError once the period is over. */
  assertCurrent(): void;
  /** Stores everything that the work writes when it succeeds, and nothing of it when it fails. */
  transaction<Result>(access: VaultAccess, work: AuthorizedWork<Result>): Promise<Result>;
}

/** How the phone gets its grants, and loses them. */
interface GrantKeeping {
  requestGrant(period: OfflinePeriod): Promise<string>;
  keepGrant(period: OfflinePeriod, grant: string): Promise<void>;
  withdrawGrant(period: OfflinePeriod, refusal: unknown): Promise<void>;
  carryOutRevocations(): Promise<void>;
}

export interface GuardDeps {
  store: NativeOfflineStore;
  enrollment: GrantKeeping;
  /** Null while nobody may work in the vault. */
  context(): OfflineContext | null;
  online(): boolean;
  /** Whether the user looks at the app, and could pass the screen lock. */
  isSeen(): boolean;
  /** Called when the vault was opened on behalf of the user, whom the phone may have asked for the screen lock. */
  onUnlocked(): void;
}

export class OfflineAuthorizationGuard {
  private readonly queue = new SerialQueue('authorization guard');
  private present: Period | null = null;
  /** Never rejects. Ends when the vault is closed behind the last change of context; nothing begins before. */
  private closed: Promise<unknown> = Promise.resolve();

  constructor(private readonly deps: GuardDeps) {}

  /** To be called whenever the context may have changed. No later work begins before `afterClose` has ended. */
  contextChanged(afterClose?: () => Promise<void>): void {
    this.followContext();
    if (afterClose) this.closed = Promise.allSettled([this.closed.then(afterClose)]);
  }

  /** The present period, for work in the scope that it belongs to. */
  period({ serverId, usuarioId, empresaId }: NativeScope): OfflinePeriod {
    const period = this.currentPeriod();
    const { context } = period;
    if (serverId !== context.serverId || usuarioId !== context.usuarioId || empresaId !== context.empresaId) {
      throw new OfflineContextChangedError();
    }
    return period;
  }

  /**
   * Gets a new grant from the server; without `force` only when none was asked for in this period. Those who ask at
   * the same time share the response.
   */
  async validate(force = false): Promise<void> {
    await this.currentPeriod().renewGrant(force);
  }

  /** How the user has refused the screen lock the last time; null once they have passed it. */
  get lockRefusal(): unknown {
    return this.present?.lockRefusal ?? null;
  }

  private currentPeriod(): Period {
    const period = this.followContext();
    if (!period) throw new OfflineContextChangedError();
    return period;
  }

  private followContext(): Period | null {
    const context = this.deps.context();
    if (context?.key !== this.present?.context.key) {
      this.present = context && this.begin(context);
      this.closed = Promise.all([this.closed, this.deps.store.close()]);
    }
    return this.present;
  }

  private begin(context: OfflineContext): Period {
    const period: Period = new Period(context, this.deps, {
      isCurrent: () => this.followContext() === period,
      runAlone: (task, isUrgent) =>
        this.queue.run(async () => {
          await this.closed;
          period.assertCurrent();
          try {
            return await task();
          } finally {
            // takes the place of whatever the task ended with: in another period, neither result nor failure counts
            period.assertCurrent();
          }
        }, isUrgent),
    });
    return period;
  }
}
