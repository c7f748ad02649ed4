/**
 * Every store works in the vault through this guard. It ties the work to the context in which it began, asks the
 * server once for each context whether the phone may still work offline, and opens the vault when that is needed.
 * A change of context closes the vault at once, and nothing that began before it is stored after it.
 */
import type { NativeScope, UnlockRecord } from '../../../native/tovalinOffline';
import { CodedError, failureText } from '../../../text/data/codedErrors';
import { SerialQueue } from '../session/serialQueue';
import type { NativeOfflineStore } from '../session/vaultSession';
import type { VaultTransaction } from '../session/vaultTransaction';
import { canUseCachedGrant } from './enrollment';
import { type OfflineContext, OfflineContextChangedError } from './offlineContext';

interface World {
  store: NativeOfflineStore;
  /** Null while nobody may work in the vault. */
  context(): OfflineContext | null;
  online(): boolean;
  /** Gets a new grant from the server. The vault is closed afterwards. */
  validate(context: OfflineContext): Promise<void>;
  beforeUnlock(): Promise<void>;
  /** Called when the vault was opened on behalf of the user, whom the phone may have asked for the screen lock. */
  onUnlocked(): void;
}

/** May wait for nothing that needs the vault but what it is handed. */
export type AuthorizedWork<Result> = (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>;

export interface TransactionOptions {
  /** The server has just been reached: a validation that failed before is tried again. */
  onlineConfirmed?: boolean;
  /** Neither the server nor the user is asked for anything: fails while the vault is closed. */
  localOnly?: boolean;
  /** Opens the vault for `localOnly` work all the same: what the user has entered would be lost otherwise. */
  resumeLocalWrite?: boolean;
}

/** The time during which the context stays the same. */
interface Period {
  context: OfflineContext;
  /** The last validation. Whoever awaits it learns how it ended, also long afterwards. */
  validation?: Promise<void>;
  /** The call of `validate` that is under way. */
  request?: Promise<void>;
}

/** What phones say when they hold no grant for the scope. */
const NO_GRANT =
  /OFFLINE_AUTHORIZATION_UNAVAILABLE|OFFLINE_NOT_AUTHORIZED|FileNotFoundException|NoSuchFileException/i;

export class OfflineAuthorizationGuard {
  private readonly queue = new SerialQueue('authorization guard');
  private period: Period | null = null;
  /** Never rejects. Ends when the vault is closed behind the last change of context; nothing begins before. */
  private closed: Promise<unknown> = Promise.resolve();

  constructor(private readonly world: World) {}

  /** To be called whenever the context may have changed. No later work begins before `afterClose` has ended. */
  contextChanged(afterClose?: () => Promise<void>): void {
    this.followContext();
    if (afterClose) this.closed = Promise.allSettled([this.closed.then(afterClose)]);
  }

  /** Asks the server; with `force` even if it was asked before. Those who ask at the same time share the answer. */
  async validate(force = false): Promise<void> {
    const period = this.currentPeriod();
    period.request ??= this.run(period, () => this.ensureValidated(period, force)).finally(() => {
      period.request = undefined;
    });
    return period.request;
  }

  /** Does the work in one vault transaction, for the scope of the present context only. */
  async transaction<Result>(
    scope: NativeScope,
    work: AuthorizedWork<Result>,
    options: TransactionOptions = {},
  ): Promise<Result> {
    const period = this.currentPeriod();
    const { serverId, usuarioId, empresaId } = period.context;
    if (scope.serverId !== serverId || scope.usuarioId !== usuarioId || scope.empresaId !== empresaId) {
      throw new OfflineContextChangedError();
    }
    return this.run(period, async () => {
      await this.authorize(period, options);
      return this.runUnlocked(period, work, options);
    });
  }

  private followContext(): Period | null {
    const context = this.world.context();
    if (context?.key !== this.period?.context.key) {
      this.period = context && { context };
      this.closed = Promise.all([this.closed, this.world.store.close()]);
    }
    return this.period;
  }

  private currentPeriod(): Period {
    const period = this.followContext();
    if (!period) throw new OfflineContextChangedError();
    return period;
  }

  private assertCurrent(period: Period): void {
    if (this.followContext() !== period) throw new OfflineContextChangedError();
  }

  private run<Result>(period: Period, task: () => Promise<Result>): Promise<Result> {
    return this.queue.run(async () => {
      await this.closed;
      this.assertCurrent(period);
      try {
        return await task();
      } finally {
        // takes the place of whatever the task ended with: in another context, neither result nor failure counts
        this.assertCurrent(period);
      }
    });
  }

  private async ensureValidated(period: Period, force: boolean): Promise<void> {
    if (force || !period.validation) {
      if (!this.world.online()) return;
      period.validation = this.world.validate(period.context);
    }
    await period.validation;
  }

  private async authorize(period: Period, options: TransactionOptions): Promise<void> {
    const { onlineConfirmed = false, localOnly = false } = options;
    try {
      if (localOnly) await period.validation;
      else await this.ensureValidated(period, onlineConfirmed && (await hasFailed(period.validation)));
    } catch (failure) {
      if (!canUseCachedGrant(failure)) throw failure;
    }
  }

  private async runUnlocked<Result>(
    period: Period,
    work: AuthorizedWork<Result>,
    { localOnly = false, resumeLocalWrite = false }: TransactionOptions,
  ): Promise<Result> {
    const { store } = this.world;
    const mayUnlock = !localOnly || resumeLocalWrite;
    for (let isRetry = false; ; isRetry = true) {
      this.assertCurrent(period);
      let unlock = store.activeUnlock(period.context);
      if (!unlock) {
        if (!mayUnlock) throw new CodedError('OFFLINE_SCOPE_LOCKED');
        unlock = await this.unlock(period);
        if (!localOnly) this.world.onUnlocked();
      }
      let hasBegun = false;
      try {
        return await store.transaction(period.context, async (vault) => {
          hasBegun = true;
          this.assertCurrent(period);
          const result = await work(vault, unlock);
          this.assertCurrent(period);
          return result;
        });
      } catch (failure) {
        // the phone may have closed the vault by itself since it was opened
        const isLocked = failureText(failure).includes('OFFLINE_SCOPE_LOCKED');
        if (!isLocked || hasBegun || isRetry || !mayUnlock) throw failure;
      }
    }
  }

  private async unlock(period: Period): Promise<UnlockRecord> {
    await this.world.beforeUnlock();
    try {
      return await this.world.store.unlockPreviouslyAuthorized(period.context);
    } catch (failure) {
      // if the server gave no grant, this throws its reason, which says more than that the phone has none
      if (NO_GRANT.test(failureText(failure))) await period.validation;
      throw failure;
    }
  }
}

async function hasFailed(validation: Promise<void> | undefined): Promise<boolean> {
  const [outcome] = await Promise.allSettled([validation]);
  return outcome.status === 'rejected';
}
