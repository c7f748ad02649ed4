/**
 * One open transaction of the vault, seen from one execution: what every operation of the store works with. It
 * hands out records only after checking them, and lets no entry grow beyond what a phone's vault takes.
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
import { type PreparedRecord, requirePreparedRecord } from '../records/prepared';
import { loadQueue, type QueueRecord, readActiveIndex, withId, withoutId } from '../records/scopeIndexes';
import { assertVaultEntryLimits } from '../vaultEntries';

/** What `unlessKnown` has found, by the keys of the heads. A vault that is opened again begins anew. */
const findingsSince = new WeakMap<UnlockRecord, Map<string, boolean>>();

export class StoreTransaction {
  private readonly findings: Map<string, boolean>;

  private constructor(
    private readonly vault: VaultTransaction,
    readonly unlock: UnlockRecord,
    /** Its snapshot digest says nothing: which form the execution was prepared with is for the head to tell. */
    readonly place: OfflineBinding,
    readonly keys: LocalFirstKeys,
  ) {
    this.findings = findingsSince.get(unlock) ?? new Map();
    findingsSince.set(unlock, this.findings);
  }

  static async open(vault: VaultTransaction, unlock: UnlockRecord, place: OfflineBinding) {
    return new StoreTransaction(vault, unlock, place, await localFirstKeys(place));
  }

  /** The same transaction, seen from another execution of the same person. */
  forExecution(executionId: string): Promise<StoreTransaction> {
    return StoreTransaction.open(this.vault, this.unlock, { ...this.place, executionId });
  }

  get(key: string): Promise<unknown> {
    return this.vault.get(key);
  }

  /**
   * Looks only when somebody has written to the execution since the last look, or the vault was closed. To be asked
   * before anything is written: what a transaction writes may yet come to nothing.
   */
  async unlessKnown(look: () => Promise<boolean>): Promise<boolean> {
    const finding = this.findings.get(this.keys.head) ?? (await look());
    this.findings.set(this.keys.head, finding);
    return finding;
  }

  /** Need not be awaited: the transaction ends only when everything is written, and fails as a whole. */
  put(key: string, value: object | string): Promise<void> {
    this.findings.delete(this.keys.head);
    // fails here and now: the vault would never hear of a write that nobody awaits
    return this.vault.putJson(key, assertVaultEntryLimits(key, value));
  }

  /** As `put`. */
  remove(...keys: string[]): void {
    this.findings.delete(this.keys.head);
    for (const key of keys) this.vault.put(key, null);
  }

  /** Asked already when an execution is prepared: filled by anybody else, it would never leave the phone. */
  assertMayFinish(): void {
    if (!grantsPermission(this.unlock.permissions, 'EXECUCOES_FINALIZAR'))
      throwCoded('LOCALFIRST_FINISH_DENIED');
  }

  /** Null for an execution that this phone doesn't hold. */
  async findHead(): Promise<HeadRecord | null> {
    const head = await this.get(this.keys.head);
    if (head === null) return null;
    const own = isRecord(head) && isRecord(head.binding) ? head.binding : {};
    const counted = isRecord(head) && head.answered === null ? await this.countAgain(head) : head;
    return validateHeadRecord(counted, { ...this.place, snapshotDigest: String(own.snapshotDigest) });
  }

  /** For whoever looks at many executions: null also for one with a damaged head, which hides no other. */
  readableHead(): Promise<HeadRecord | null> {
    return this.findHead().catch(() => null);
  }

  /** Former versions lost count when an answer was emptied in a form that doesn't say whether it takes remarks. */
  private async countAgain(head: Record<string, unknown>): Promise<object> {
    const ids = Array.isArray(head.question_ids) ? head.question_ids : [];
    const answers = await Promise.all(ids.map((id) => this.get(this.keys.answer(id))));
    return { ...head, answered: answers.filter((answer) => isRecord(answer) && answer.answered).length };
  }

  async head(): Promise<HeadRecord> {
    return (await this.findHead()) ?? throwCoded('LOCALFIRST_NOT_PREPARED');
  }

  /**
   * For changes that the worker makes: they end when the execution is finished. Written with a change, it is new to the
   * server, whatever that has refused before.
   */
  async editableHead(): Promise<HeadRecord> {
    const { refused: _, ...head } = await this.head();
    return head.state === 'EM_PREENCHIMENTO_LOCAL' ? head : throwCoded('LOCALFIRST_NOT_EDITABLE');
  }

  async answer(head: HeadRecord, questionId: string): Promise<AnswerRecord> {
    if (!head.question_ids.includes(questionId)) throwCoded('LOCALFIRST_QUESTION_INVALID');
    return validateAnswerRecord(await this.get(this.keys.answer(questionId)), head, questionId);
  }

  /** In the order of the questions. */
  answers(head: HeadRecord): Promise<AnswerRecord[]> {
    return Promise.all(head.question_ids.map((id) => this.answer(head, id)));
  }

  async prepared(head: HeadRecord): Promise<PreparedRecord> {
    return requirePreparedRecord(await this.get(this.keys.prepared), head);
  }

  async mediaIndex(head: HeadRecord): Promise<MediaIndex> {
    return loadMediaIndex(await this.get(this.keys.mediaIndex), head);
  }

  async pendingMedia(head: HeadRecord): Promise<MediaPending> {
    return loadPendingMedia(await this.get(this.keys.mediaPending), head);
  }

  async queue(): Promise<QueueRecord> {
    return loadQueue(await this.get(this.keys.queue), this.place);
  }

  /** From now on the worker's lists show the execution as one with local work. */
  async activate(): Promise<void> {
    const stored = await this.get(this.keys.active);
    const index = readActiveIndex(stored, this.place) ?? readActiveIndex(null, this.place);
    if (!index) return;
    const next = withId(index, this.place.executionId);
    if (next !== stored) await this.put(this.keys.active, next);
  }

  /** The lists have nothing more to say of it than the server does. */
  async deactivate(): Promise<void> {
    const index = readActiveIndex(await this.get(this.keys.active), this.place);
    const next = index && withoutId(index, this.place.executionId);
    if (next && next !== index) this.put(this.keys.active, next);
  }
}
