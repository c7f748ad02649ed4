/**
 * A vault transaction for one execution, in which all operations of the store run. It validates the records that it
 * reads, and limits the size of those that it writes.
 */
import { grantsPermission } from '../../../client/session/permissions';
import type { OfflineBinding } from '../../../form/records/uploadRecords';
import type { UnlockRecord } from '../../../native/tovalinOffline';
import { throwCoded } from '../../../text/data/codedErrors';
import { isRecord } from '../../../text/data/records';
import type { VaultTransaction } from '../../vault/transactions/vaultTransaction';
import { type AnswerRecord, validateAnswerRecord } from '../records/answer';
import { type HeadRecord, validateHeadRecord } from '../records/head';
import { type LocalFirstKeys, localFirstKeys } from '../records/keys';
import { loadMediaIndex, loadPendingMedia, type MediaIndex, type MediaPending } from '../records/media';
import { type PreparedRecord, validatePreparedRecord } from '../records/prepared';
import {
  addIdToList,
  parseExecutionQueue,
  type QueueRecord,
  readActiveIndex,
  removeIdFromList,
} from '../records/scopeIndexes';
import { assertVaultEntryLimits } from '../vaultEntries';

/**
 * Results of `memoiseUntilExecutionChanges`, by the key of the execution's main record. Empty after the vault was
 * opened again.
 */
const resultsByUnlock = new WeakMap<UnlockRecord, Map<string, boolean>>();

export class StoreTransaction {
  private readonly cachedResults: Map<string, boolean>;

  private constructor(
    private readonly vault: VaultTransaction,
    readonly unlock: UnlockRecord,
    /** Without the digest of the execution's form, which is in the execution's main record. */
    readonly binding: OfflineBinding,
    readonly keys: LocalFirstKeys,
  ) {
    this.cachedResults = resultsByUnlock.get(unlock) ?? new Map();
    resultsByUnlock.set(unlock, this.cachedResults);
  }

  static async createForBinding(vault: VaultTransaction, unlock: UnlockRecord, place: OfflineBinding) {
    return new StoreTransaction(vault, unlock, place, await localFirstKeys(place));
  }

  /** The same transaction for another execution of the same user. */
  forExecution(executionId: string): Promise<StoreTransaction> {
    return StoreTransaction.createForBinding(this.vault, this.unlock, { ...this.binding, executionId });
  }

  get(key: string): Promise<unknown> {
    return this.vault.get(key);
  }

  /**
   * Caches the result until the execution is changed or the vault is closed. To be called before the transaction writes
   * anything, as its writes may be rolled back.
   */
  async memoiseUntilExecutionChanges(compute: () => Promise<boolean>): Promise<boolean> {
    const result = this.cachedResults.get(this.keys.head) ?? (await compute());
    this.cachedResults.set(this.keys.head, result);
    return result;
  }

  /** Awaiting this is optional: the transaction waits for all writes, and fails if one of them does. */
  put(key: string, value: object | string): Promise<void> {
    this.cachedResults.delete(this.keys.head);
    // throws synchronously, as nobody may await the promise
    return this.vault.putJson(key, assertVaultEntryLimits(key, value));
  }

  remove(...keys: string[]): void {
    this.cachedResults.delete(this.keys.head);
    for (const key of keys) this.vault.put(key, null);
  }

  /** Also checked when an execution is prepared: without the permission to finish it, it could never be sent. */
  assertCanFinishExecutions(): void {
    if (!grantsPermission(this.unlock.permissions, 'EXECUCOES_FINALIZAR'))
      throwCoded('LOCALFIRST_FINISH_DENIED');
  }

  /** Null if the phone doesn't hold the execution. */
  async findExecutionHead(): Promise<HeadRecord | null> {
    const head = await this.get(this.keys.head);
    if (head === null) return null;
    const own = isRecord(head) && isRecord(head.binding) ? head.binding : {};
    const counted = isRecord(head) && head.answered === null ? await this.withRecountedAnswers(head) : head;
    return validateHeadRecord(counted, { ...this.binding, snapshotDigest: String(own.snapshotDigest) });
  }

  /** Returns null if the main record is missing or damaged, so that loops over many executions can go on. */
  findReadableExecutionHead(): Promise<HeadRecord | null> {
    return this.findExecutionHead().catch(() => null);
  }

  /**
   * Counts the answers again, as former versions lost the number when one was cleared in a form without
   * `permite_observacao`.
   */
  private async withRecountedAnswers(head: Record<string, unknown>): Promise<object> {
    const ids = Array.isArray(head.question_ids) ? head.question_ids : [];
    const answers = await Promise.all(ids.map((id) => this.get(this.keys.answer(id))));
    return { ...head, answered: answers.filter((answer) => isRecord(answer) && answer.answered).length };
  }

  async readExecutionHead(): Promise<HeadRecord> {
    return (await this.findExecutionHead()) ?? throwCoded('LOCALFIRST_NOT_PREPARED');
  }

  /**
   * For changes by the worker: throws if the execution is finished. Omits `refused`, as the server hasn't refused the
   * changed version.
   */
  async readEditableExecutionHead(): Promise<HeadRecord> {
    const { refused: _, ...head } = await this.readExecutionHead();
    return head.state === 'EM_PREENCHIMENTO_LOCAL' ? head : throwCoded('LOCALFIRST_NOT_EDITABLE');
  }

  async readAnswer(head: HeadRecord, questionId: string): Promise<AnswerRecord> {
    if (!head.question_ids.includes(questionId)) throwCoded('LOCALFIRST_QUESTION_INVALID');
    return validateAnswerRecord(await this.get(this.keys.answer(questionId)), head, questionId);
  }

  /** In the order of `question_ids`. */
  readAnswers(head: HeadRecord): Promise<AnswerRecord[]> {
    return Promise.all(head.question_ids.map((id) => this.readAnswer(head, id)));
  }

  async readPreparedRecord(head: HeadRecord): Promise<PreparedRecord> {
    return validatePreparedRecord(await this.get(this.keys.prepared), head);
  }

  async readMediaIndex(head: HeadRecord): Promise<MediaIndex> {
    return loadMediaIndex(await this.get(this.keys.mediaIndex), head);
  }

  async readPendingCaptures(head: HeadRecord): Promise<MediaPending> {
    return loadPendingMedia(await this.get(this.keys.mediaPending), head);
  }

  async readExecutionQueue(): Promise<QueueRecord> {
    return parseExecutionQueue(await this.get(this.keys.queue), this.binding);
  }

  /** Makes the worker's lists show the execution as begun or in conflict. */
  async addExecutionToActiveIndex(): Promise<void> {
    const stored = await this.get(this.keys.active);
    const index = readActiveIndex(stored, this.binding) ?? readActiveIndex(null, this.binding);
    if (!index) return;
    const next = addIdToList(index, this.binding.executionId);
    if (next !== stored) await this.put(this.keys.active, next);
  }

  /** Makes the worker's lists show the execution as the server describes it. */
  async removeExecutionFromActiveIndex(): Promise<void> {
    const index = readActiveIndex(await this.get(this.keys.active), this.binding);
    const next = index && removeIdFromList(index, this.binding.executionId);
    if (next && next !== index) this.put(this.keys.active, next);
  }
}
