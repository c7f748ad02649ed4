/**
 * The way into the phone's encrypted vault, which holds every record of work without a connection. The vault is
 * open for one person in one Portal at a time, and does one thing at a time. Who may open it and when it must be
 * closed is for the authorization guard to say; this module sees to it that nothing begun before a close is
 * stored after it.
 */
import { isFailureOfKind } from '../../../form/failureCodes';
import { trackSystemPrompt } from '../../../native/systemPrompts';
import type { UnlockRecord } from '../../../native/tovalinOffline';
import { CodedError } from '../../../text/data/codedErrors';
import type { VaultBridge } from '../selectedServerCalls';
import { normalizeOfflineScope, type OfflineScope, sameOfflineScope } from './offlineScope';
import { SerialQueue } from './serialQueue';
import { OpenTransaction, type VaultTransaction } from './vaultTransaction';

const contextChanged = () => new CodedError('OFFLINE_CONTEXT_CHANGED');

export class NativeOfflineStore {
  private readonly queue = new SerialQueue('vault');
  private unlocked: UnlockRecord | null = null;
  /** Moves with every close, so that whatever began before it can tell. */
  private generation = 0;

  constructor(private readonly bridge: VaultBridge) {}

  /** What the vault said when it was opened for this scope; null while it isn't open for it. */
  activeUnlock(scope: OfflineScope): UnlockRecord | null {
    return this.unlocked && sameOfflineScope(this.unlocked, scope) ? this.unlocked : null;
  }

  /** For the few native calls that must not overlap a transaction. */
  runOutsideTransaction<Result>(task: () => Promise<Result>): Promise<Result> {
    return this.queue.run(task);
  }

  /** Opens the vault with the grant that the phone holds. The phone may ask for its screen lock. */
  unlockPreviouslyAuthorized(scope: OfflineScope): Promise<UnlockRecord> {
    const { generation } = this;
    return this.queue.run(async () => {
      if (generation !== this.generation) throw contextChanged();
      const wanted = normalizeOfflineScope(scope);
      this.unlocked = null;
      const record = await trackSystemPrompt(this.bridge.unlock(wanted));
      if (generation !== this.generation || !sameOfflineScope(record, wanted)) {
        await this.bridge.close().catch(console.warn);
        throw contextChanged();
      }
      this.unlocked = record;
      return record;
    });
  }

  /** Ends access at once, in the middle of anything. What is stored stays. Never fails. */
  async close(): Promise<void> {
    this.generation += 1;
    this.unlocked = null;
    // closed for the pages all the same; the next unlock also ends what the phone has left open
    await this.bridge.close().catch(console.warn);
  }

  /** Stores everything that `body` writes when it succeeds, and nothing of it when it fails. */
  transaction<Result>(
    scope: OfflineScope,
    body: (vault: VaultTransaction) => Promise<Result>,
  ): Promise<Result> {
    return this.queue.run(async () => {
      const wanted = normalizeOfflineScope(scope);
      if (!this.activeUnlock(wanted)) throw new CodedError('OFFLINE_SCOPE_LOCKED');
      try {
        return await this.runTransaction(wanted, body);
      } catch (failure) {
        // the phone has closed the vault by itself: the next transaction must not count on it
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
      const result = await new OpenTransaction(bridge, place, isVaultOpen).complete(body);
      if (!isVaultOpen()) throw contextChanged();
      await bridge.commitTransaction(place);
      return result;
    } catch (failure) {
      // left open, it would keep out every later one; a close ends it, too
      await bridge.rollbackTransaction({ transactionId }).catch(() => this.close());
      throw failure;
    }
  }
}
