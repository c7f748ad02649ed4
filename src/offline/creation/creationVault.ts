/** Reads and writes the records of created executions within one vault transaction. */
import type { PermissionCode } from '../../client/session/permissionLists';
import { grantsPermission } from '../../client/session/permissions';
import { parseSnapshotSections } from '../../form/records/formRecords';
import type { NativeScope, UnlockRecord } from '../../native/tovalinOffline';
import { throwCoded } from '../../text/data/codedErrors';
import { assertVaultEntryLimits } from '../localFirst/vaultEntries';
import type { VaultAccess } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { isRecordOwnedBy, pickOwnerIds } from '../vault/transactions/offlineScope';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import type { CreationDeps } from './creationDeps';
import {
  type CachedFormStructure,
  type CreatedExecutionState,
  creationKeys,
  hasExecutionId,
  type OfflineCreatedExecution,
} from './creationRecords';

/**
 * Gives a unit of work typed access to the vault, with each record stamped with its owner on
 * writing and checked against that owner on reading. `withCreationVault` opens the transaction and
 * passes a fresh `CreationVault` to the work. All executions share one list record, while the
 * answers and the questions lie in records of their own, keyed by local id or form id. Changes to
 * the list read it whole and write it back whole, so both halves must happen in the same
 * transaction.
 */
interface RecordHeader extends NativeScope {
  schemaVersion: 1;
  updatedAt: string;
}

type Stored<Body> = Body & RecordHeader;

export class CreationVault {
  readonly owner: NativeScope;
  /**
   * Taken once, so that all records written through this instance carry the same `updatedAt`, by
   * the phone's clock.
   */
  readonly now = new Date().toISOString();

  constructor(
    readonly entries: VaultTransaction,
    private readonly unlock: UnlockRecord,
    identity: OfflineIdentity,
  ) {
    this.owner = pickOwnerIds(identity);
  }

  hasPermission(code: PermissionCode): boolean {
    // Decided from the permissions in the unlock record that came with the transaction, so it
    // needs no connection.
    return grantsPermission(this.unlock.permissions, code);
  }

  assertPermission(code: PermissionCode): void {
    if (!this.hasPermission(code)) throwCoded('OFFLINE_PERMISSION_DENIED');
  }

  /** Returns null if there is no record, or if it belongs to another user. */
  async readRecord<Body>(key: string): Promise<Stored<Body> | null> {
    const record = await this.entries.get(key);
    // The cast checks only the owner, not the shape of the body. Callers that need valid contents
    // must parse them, as `readFormRecord` does with the sections.
    return isRecordOwnedBy(record, this.owner) ? (record as Stored<Body>) : null;
  }

  writeRecord(key: string, body: object): Promise<void> {
    const header: RecordHeader = { schemaVersion: 1, ...this.owner, updatedAt: this.now };
    // The header is spread last so that it wins over the body. A state that was read with an old
    // `updatedAt` and is written back still carries that old value, which is replaced by `now`
    // here. The limits are checked before anything is put.
    return this.entries.putJson(key, assertVaultEntryLimits(key, { ...body, ...header }));
  }

  async removeRecord(key: string): Promise<void> {
    await this.entries.put(key, null);
  }

  /** Newest first. */
  async listExecutions(): Promise<OfflineCreatedExecution[]> {
    const list = await this.readRecord<{ items: OfflineCreatedExecution[] }>(creationKeys.executions);
    return list?.items ?? [];
  }

  /**
   * Replaces the whole list, so `items` must hold every execution to be kept, newest first.
   */
  writeExecutions(items: readonly OfflineCreatedExecution[]): Promise<void> {
    return this.writeRecord(creationKeys.executions, { items });
  }

  /**
   * Takes the local or the server's id and throws if neither matches, whereas `updateExecution`
   * knows only local ids and ignores unknown ones.
   */
  async getExecution(executionId: string): Promise<OfflineCreatedExecution> {
    const found = (await this.listExecutions()).find((entry) => hasExecutionId(entry, executionId));
    return found ?? throwCoded('OFFLINE_CREATED_EXECUTION_NOT_FOUND');
  }

  /** Does nothing if the worker has discarded the execution meanwhile. */
  async updateExecution(
    localId: string,
    change: (entry: OfflineCreatedExecution) => Partial<OfflineCreatedExecution>,
  ): Promise<void> {
    const entries = await this.listExecutions();
    if (!entries.some((entry) => entry.localId === localId)) return;
    // The change is merged one level deep: `{ refusedAnswers: [] }` replaces that array and leaves
    // the other fields alone. The order of the list stays as it was.
    await this.writeExecutions(
      entries.map((entry) => (entry.localId === localId ? { ...entry, ...change(entry) } : entry)),
    );
  }

  /**
   * Without an argument it covers all executions. Just the refusal history is dropped;
   * `errorCode`, `errorMessage` and `refusedStep` stay, so the reason can still be shown until the
   * server accepts the step.
   */
  async resetRefusalBackoff(
    isMeant: (entry: OfflineCreatedExecution) => boolean = () => true,
  ): Promise<void> {
    const entries = await this.listExecutions();
    const isResting = (entry: OfflineCreatedExecution) => entry.refused !== undefined && isMeant(entry);
    // Avoids rewriting the list when nothing would change. With three entries of which one has a
    // history, the list is written once and the other two go back untouched.
    if (!entries.some(isResting)) return;
    await this.writeExecutions(
      entries.map((entry) => (isResting(entry) ? { ...entry, refused: undefined } : entry)),
    );
  }

  /**
   * A missing state is an error, unlike a missing list, which just means that there are no
   * executions: without it, the worker's answers would seem to be empty.
   */
  async readExecutionState(localId: string): Promise<CreatedExecutionState> {
    const state = await this.readRecord<CreatedExecutionState>(creationKeys.state(localId));
    return state ?? throwCoded('OFFLINE_CREATED_EXECUTION_STATE_INVALID');
  }

  writeExecutionState(state: CreatedExecutionState): Promise<void> {
    return this.writeRecord(creationKeys.state(state.localId), state);
  }

  /** Returns the questions as the worker knows them from this execution, even if the form has changed since. */
  async readExecutionForm({
    localId,
    formulario_id,
  }: OfflineCreatedExecution): Promise<Stored<CachedFormStructure> | null> {
    // The execution's own copy goes first, because answers refer to the questions it was started
    // with. The form's shared record serves executions without such a copy.
    const own = await this.readFormRecord(creationKeys.executionStructure(localId));
    return own ?? this.readFormStructure(formulario_id);
  }

  /** Removes the execution with its answers and its copy of the questions. */
  async removeExecution(localId: string): Promise<void> {
    // List entry, answers and questions go in one transaction. Evidence lies outside the vault and
    // has to be discarded by the caller.
    const entries = await this.listExecutions();
    await this.writeExecutions(entries.filter((entry) => entry.localId !== localId));
    await this.removeRecord(creationKeys.state(localId));
    await this.removeRecord(creationKeys.executionStructure(localId));
  }

  /** Returns null if the phone has no questions of this form. */
  async readFormStructure(formId: string): Promise<Stored<CachedFormStructure> | null> {
    const structure = await this.readFormRecord(creationKeys.formStructure(formId));
    // A record with zero sections counts as missing, so null covers both cases and callers needn't
    // check the length.
    return structure?.sections.length ? structure : null;
  }

  private async readFormRecord(key: string): Promise<Stored<CachedFormStructure> | null> {
    const structure = await this.readRecord<CachedFormStructure>(key);
    // The sections are parsed on each read, as stored data is otherwise only cast to its type. A
    // missing record stays null.
    return structure && { ...structure, sections: parseSnapshotSections(structure.sections) };
  }
}

/** Rejects instead of throwing, also after a sign-out, so that callers need only `.catch()`. */
export async function withCreationVault<Result>(
  deps: Pick<CreationDeps, 'vaultSession'>,
  identity: OfflineIdentity,
  access: VaultAccess,
  work: (vault: CreationVault) => Promise<Result>,
): Promise<Result> {
  // The instance is bound to this transaction's entries and unlock record, so `work` must not keep
  // it for later use.
  return deps
    .vaultSession(identity)
    .transaction(access, (entries, unlock) => work(new CreationVault(entries, unlock, identity)));
}
