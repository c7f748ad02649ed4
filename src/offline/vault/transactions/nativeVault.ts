/**
 * Client of the phone's encrypted vault, which holds all offline records. The vault is open for one user in one Portal
 * at a time, and runs one operation at a time. `OfflineAuthorizationGuard` decides who may open it and when it closes;
 * this class ensures that nothing begun before a close is stored after it.
 */
import { isFailureOfKind } from '../../../form/failureCodes';
import { trackSystemPrompt } from '../../../native/systemPrompts';
import type { UnlockRecord } from '../../../native/tovalinOffline';
import { CodedError } from '../../../text/data/codedErrors';
import type { VaultBridge } from '../selectedServerCalls';
import { normalizeOfflineScope, type OfflineScope, sameOfflineScope } from './offlineScope';
import { SerialQueue } from './serialQueue';
import { OpenTransaction, type VaultTransaction } from './vaultTransaction';

const createContextChangedError = () => new CodedError('OFFLINE_CONTEXT_CHANGED');

export class NativeOfflineStore {
  private readonly queue = new SerialQueue('vault');
  private unlocked: UnlockRecord | null = null;
  /** Incremented by every close, so that operations that began before notice it. */
  private generation = 0;

  constructor(private readonly bridge: VaultBridge) {}

  /** Returns the phone's response to opening the vault; null while it isn't open for this user and Portal. */
  activeUnlock(scope: OfflineScope): UnlockRecord | null {
    return this.unlocked && sameOfflineScope(this.unlocked, scope) ? this.unlocked : null;
  }

  /** For the few native calls that must not overlap a transaction. */
  runOutsideTransaction<Result>(task: () => Promise<Result>): Promise<Result> {
    return this.queue.enqueueOperation(task);
  }

  /** Opens the vault with the grant that is stored on the phone. The phone may ask for its screen lock. */
  unlockPreviouslyAuthorized(scope: OfflineScope): Promise<UnlockRecord> {
    const { generation } = this;
    return this.queue.enqueueOperation(async () => {
      if (generation !== this.generation) throw createContextChangedError();
      const wanted = normalizeOfflineScope(scope);
      this.unlocked = null;
      const record = await trackSystemPrompt(this.bridge.unlock(wanted));
      if (generation !== this.generation || !sameOfflineScope(record, wanted)) {
        await this.bridge.close().catch(console.warn);
        throw createContextChangedError();
      }
      this.unlocked = record;
      return record;
    });
  }

  /** Closes the vault at once, even during a transaction. Stored records stay. Never fails. */
  async close(): Promise<void> {
    this.generation += 1;
    this.unlocked = null;
    // if the phone fails to close the vault, pages still treat it as closed, and the next unlock closes it
    await this.bridge.close().catch(console.warn);
  }

  /** Stores all writes of `body` if it succeeds, and none if it fails. */
  transaction<Result>(
    scope: OfflineScope,
    body: (vault: VaultTransaction) => Promise<Result>,
  ): Promise<Result> {
    return this.queue.enqueueOperation(async () => {
      const wanted = normalizeOfflineScope(scope);
      if (!this.activeUnlock(wanted)) throw new CodedError('OFFLINE_SCOPE_LOCKED');
      try {
        return await this.runTransaction(wanted, body);
      } catch (failure) {
        // the phone has closed the vault by itself: it must be opened again before the next transaction
        if (isFailureOfKind(failure, 'vaultClosed', 'contextChanged')) this.unlocked = null;
        throw failure;
      }
    });
  }

  private async runTransaction<Result>(
    scope: OfflineScope,
    body: (vault: VaultTransaction) => Promise<Result>,
  ): Promise<Result> {
    const { generation, bridge } = this;
    const isVaultOpen = () => generation === this.generation;
    const { transactionId } = await bridge.beginTransaction(scope);
    const place = { ...scope, transactionId };
    try {
      const result = await new OpenTransaction(bridge, place, isVaultOpen).runTransactionBody(body);
      if (!isVaultOpen()) throw createContextChangedError();
      await bridge.commitTransaction(place);
      return result;
    } catch (failure) {
      // an open transaction would block all later ones, so the vault is closed if the rollback fails
      await bridge.rollbackTransaction({ transactionId }).catch(() => this.close());
      throw failure;
    }
  }
}
