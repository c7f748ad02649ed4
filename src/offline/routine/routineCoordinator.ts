/**
 * Stores the worker's lists of executions and reviews on the phone, for use without a connection. New lists wait in
 * memory until the vault can be opened. If the user refuses the screen lock, the app doesn't ask again until the user
 * wants it.
 */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { RoutineScopes } from '../../form/records/executionRecords';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { number, orNull, record } from '../../text/data/schema';
import type { VaultAccess, VaultSession } from '../vault/authorization/guard';
import { isOfflineContextChangedError } from '../vault/authorization/offlineContext';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import { mapRoutineOfflineError } from './routineErrors';
import { assertRoutineOfflinePermission, type RoutineArea } from './routinePermission';
import {
  parseRecordIfOwnedBy,
  ROUTINE_AUTO_PREPARATION_KEY,
  type RoutineKind,
  type RoutineRows,
} from './routineRecords';
import {
  markExecutionRowStarted,
  readRoutineList,
  readRoutineMetadata,
  readRoutineScopes,
  type StagedRoutine,
  updateStoredExecutionRows,
  writeRoutineUpdates,
} from './routineSnapshots';

/**
 * Apart from the vault, these answers are all the coordinator depends on. It asks for them again
 * on each call and keeps none of them.
 */
interface RoutineDeps {
  isSupported(): boolean;
  /** Whether the vault can be used without asking for the screen lock. */
  isVaultOpen(identity: OfflineIdentity): boolean;
  /**
   * The returned object identifies the copy: the same session object leads back to the same staged
   * lists and status, a new one starts with an empty copy.
   */
  vaultSession(identity: OfflineIdentity): VaultSession;
}

/** State of the phone's copy of the lists, as the worker sees it. */
export interface RoutineOfflineStatus {
  /**
   * A successful write sets 'online'. Reading from the vault sets 'offline-local', even if the
   * reading fails.
   */
  mode: 'online' | 'offline-local';
  lastUpdatedAt: string | null;
  /** When the offline grant expires, in the shell's own format. */
  grantExpiresAt: unknown;
  unlockRequired: boolean;
  offlineErrorCode: string | null;
  /**
   * Only failed reads fill this message. Failed writes put theirs into `syncBlockedMessage`, while
   * `offlineErrorCode` serves both.
   */
  offlineErrorMessage: string | null;
  syncBlockedMessage: string | null;
}

/**
 * Also the base for each success in `markUpToDate`, so that error codes and messages from earlier
 * attempts disappear. Sharing the object is fine as long as status objects are replaced and not
 * changed in place.
 */
const INITIAL_STATUS: RoutineOfflineStatus = {
  mode: 'online',
  lastUpdatedAt: null,
  grantExpiresAt: null,
  unlockRequired: false,
  offlineErrorCode: null,
  offlineErrorMessage: null,
  syncBlockedMessage: null,
};

const PERSIST_NEEDS_UNLOCK =
  'Desbloqueio cancelado. Desbloqueie o aparelho para atualizar a cópia local de Minhas Pendências neste dispositivo.';

const autoPreparation = record({ schemaVersion: number(), coverage: orNull(record({})) });

/** The copy of one user's lists, for as long as the vault session lasts. */
class RoutineCopy {
  status: RoutineOfflineStatus = INITIAL_STATUS;
  /**
   * A write takes this object away as a whole and leaves an empty one, so don't hold a reference
   * to it across an await.
   */
  staged: StagedRoutine = { lists: new Map() };
  /**
   * The write that is running now, or null. Callers that arrive meanwhile get the same promise.
   */
  persisting: Promise<RoutineOfflineStatus | null> | null = null;
  /** Set after a failed write. The next write waits until the vault is open or the user retries. */
  isWriteBlocked = false;

  constructor(
    readonly identity: OfflineIdentity,
    readonly vaultSession: VaultSession,
  ) {}

  /**
   * Builds a new object, so a status that was handed out earlier keeps its old values.
   */
  updateRoutineStatus(changes: Partial<RoutineOfflineStatus>): RoutineOfflineStatus {
    this.status = { ...this.status, ...changes };
    return this.status;
  }

  markUpToDate(
    changes: Pick<RoutineOfflineStatus, 'mode' | 'lastUpdatedAt' | 'grantExpiresAt'>,
  ): RoutineOfflineStatus {
    // A successful read gets here too, not only a write. Either one shows that the vault could be
    // opened, so the next staged list may be written at once.
    this.isWriteBlocked = false;
    return this.updateRoutineStatus({ ...INITIAL_STATUS, ...changes });
  }

  /**
   * The Portal's terms don't count, so they never start a write alone. A staged list without rows
   * does count, as the map's entries are counted and not the rows.
   */
  hasUnwrittenLists(): boolean {
    return this.staged.scopes !== undefined || this.staged.lists.size > 0;
  }

  /** Keeps lists that couldn't be written for the next attempt, unless newer ones have arrived meanwhile. */
  keepUnwrittenListsForRetry(stagedParts: StagedRoutine): void {
    // Later spreads win, so what was staged during the failed write replaces what that write had
    // taken. If it had taken 'execucoes:PROPRIAS' and 'revisoes:EQUIPE', and a new
    // 'execucoes:PROPRIAS' has arrived since, the new one stays and 'revisoes:EQUIPE' comes back.
    this.staged = {
      ...stagedParts,
      ...this.staged,
      lists: new Map([...stagedParts.lists, ...this.staged.lists]),
    };
  }

  runTransaction<Result>(
    access: VaultAccess,
    area: RoutineArea,
    work: (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>,
  ): Promise<Result> {
    return this.vaultSession.transaction(access, async (vault, unlock) => {
      // The unlock record is only available inside the transaction, so the check has to be here.
      // It runs before `work`, so a refused user causes no reads or writes of rows.
      assertRoutineOfflinePermission(this.identity, unlock, area);
      return work(vault, unlock);
    });
  }
}

/**
 * New lists are staged in the copy of the current vault session and written by one loop at a time,
 * which reports errors in the status. Offline reads go straight to the vault and throw their
 * errors after noting them in the same status.
 */
export class RoutineOfflineCoordinator {
  /**
   * Keyed by session, so lists that are still unwritten when a session ends are never written
   * through the next one.
   */
  private readonly copies = new WeakMap<VaultSession, RoutineCopy>();

  constructor(private readonly deps: RoutineDeps) {}

  getStatus(identity: OfflineIdentity): RoutineOfflineStatus | null {
    return this.deps.isSupported() ? (this.findRoutineCopy(identity)?.status ?? null) : null;
  }

  async stageAndPersistScopes(identity: OfflineIdentity, scopes: RoutineScopes) {
    return this.stageAndPersistRoutine(identity, (staged) => {
      staged.scopes = scopes;
    });
  }

  /**
   * Stores the Portal's own terms together with the next list, as they alone aren't worth a prompt for the screen lock.
   */
  storePortalTermsWithNextList(identity: OfflineIdentity, nomenclaturas: object): void {
    // No write starts here. The terms stay in memory until scopes or a list are staged, and are
    // lost if the session ends before that.
    const copy = this.canStoreRoutineLists(identity) && this.findRoutineCopy(identity);
    if (copy) copy.staged.nomenclaturas = nomenclaturas;
  }

  /** Returns the Portal's own terms. Null while the vault is closed. */
  async readNomenclaturasOffline(identity: OfflineIdentity): Promise<object | null> {
    const copy = this.canStoreRoutineLists(identity) && this.findRoutineCopy(identity);
    if (!copy) return null;
    // A failure gives null and leaves the status as it is, since the status describes the lists.
    const reading = copy.runTransaction('local', 'meta', (vault) => readRoutineMetadata(vault, identity));
    return (await reading.catch(() => null))?.nomenclaturas ?? null;
  }

  async stageAndPersistQueue<Kind extends RoutineKind>(
    identity: OfflineIdentity,
    kind: Kind,
    scope: RoutineScope,
    items: RoutineRows[Kind][],
  ) {
    return this.stageAndPersistRoutine(identity, (staged) => {
      // One entry for each kind and scope: a newer list replaces an older one that is still
      // waiting, so only the latest gets written.
      staged.lists.set(`${kind}:${scope}`, { kind, scope, items });
    });
  }

  /** For the button that opens the vault after the user has refused the screen lock. */
  async retryUnlockAndPersist(identity: OfflineIdentity): Promise<RoutineOfflineStatus | null> {
    const copy = this.canStoreRoutineLists(identity) && this.findRoutineCopy(identity);
    if (!copy) return null;
    // Goes past the `isWriteBlocked` check, because here the user has asked for the vault.
    return this.persistStagedRoutine(copy, 'unlock');
  }

  async readScopesOffline(identity: OfflineIdentity) {
    return this.readRoutineOffline(identity, 'meta', (vault) => readRoutineScopes(vault, identity));
  }

  async readQueueOffline<Kind extends RoutineKind>(
    identity: OfflineIdentity,
    kind: Kind,
    scope: RoutineScope,
  ) {
    return this.readRoutineOffline(identity, kind, (vault) => readRoutineList(vault, identity, kind, scope));
  }

  async recordAutoPreparation(identity: OfflineIdentity, coverage: object): Promise<void> {
    if (!this.canStoreRoutineLists(identity)) return;
    // Unlike the staging methods, this lets a failure reach the caller. The identity is stored
    // along with the coverage because reading it back checks the owner.
    await this.getRoutineCopy(identity).runTransaction('confirmed', 'execucoes', (vault) =>
      vault.put(ROUTINE_AUTO_PREPARATION_KEY, { schemaVersion: 1, ...identity, coverage }),
    );
  }

  async readAutoPreparation(identity: OfflineIdentity): Promise<object | null> {
    if (!this.canStoreRoutineLists(identity)) return null;
    return this.getRoutineCopy(identity).runTransaction('confirmed', 'execucoes', async (vault) => {
      const stored = await vault.get(ROUTINE_AUTO_PREPARATION_KEY);
      const record = parseRecordIfOwnedBy(autoPreparation, stored, identity);
      // A record with another schema version counts as absent, just like one that belongs to
      // another user.
      return record?.schemaVersion === 1 ? record.coverage : null;
    });
  }

  /** Marks the execution as started in the stored lists. */
  async confirmExecutionInProgress(identity: OfflineIdentity, executionId: string): Promise<void> {
    const copy = await this.getRoutineCopyAfterWrites(identity);
    // The unlock record goes to each row as well, since the permissions in it decide which action
    // the started execution offers next.
    await copy?.runTransaction('unlock', 'execucoes', (vault, unlock) =>
      updateStoredExecutionRows(vault, identity, (rows) =>
        rows.map((row) => markExecutionRowStarted(row, executionId, unlock)),
      ),
    );
  }

  async removeExecutionsFromRoutineSnapshots(
    identity: OfflineIdentity,
    ids: readonly string[],
  ): Promise<void> {
    // The wait has to come before the staged lists are filtered: a write that fails puts its lists
    // back into `staged`, and they would still hold the removed executions.
    const copy = ids.length > 0 ? await this.getRoutineCopyAfterWrites(identity) : null;
    if (!copy) return;
    const isKept = ({ id }: { id: string }) => !ids.includes(id);
    // Lists that still wait in memory must lose the rows too, or the next write would bring them
    // back into the vault. Reviews are left alone.
    for (const list of copy.staged.lists.values()) {
      if (list.kind === 'execucoes') list.items = list.items.filter(isKept);
    }
    await copy.runTransaction('unlock', 'execucoes', (vault) =>
      updateStoredExecutionRows(vault, identity, (rows) => rows.filter(isKept)),
    );
  }

  /** Waits until running writes have ended, as they would undo the caller's changes to the stored rows. */
  private async getRoutineCopyAfterWrites(identity: OfflineIdentity): Promise<RoutineCopy | null> {
    if (!this.canStoreRoutineLists(identity)) return null;
    const copy = this.getRoutineCopy(identity);
    await copy.persisting;
    return copy;
  }

  private async stageAndPersistRoutine(
    identity: OfflineIdentity,
    add: (staged: StagedRoutine) => void,
  ): Promise<RoutineOfflineStatus | null> {
    const copy = this.canStoreRoutineLists(identity) && this.findRoutineCopy(identity);
    if (!copy) return null;
    add(copy.staged);
    // The new data is staged in either case. After a refused unlock the caller just gets the last
    // status, so each further list doesn't cause another prompt; once the vault is open, writing
    // resumes by itself.
    return copy.isWriteBlocked && !this.deps.isVaultOpen(identity)
      ? copy.status
      : this.persistStagedRoutine(copy);
  }

  private persistStagedRoutine(
    copy: RoutineCopy,
    access: VaultAccess = 'confirmed',
  ): Promise<RoutineOfflineStatus | null> {
    // Two writes at once could store an older list over a newer one. `access` therefore counts
    // only for the call that starts the write; later callers join it.
    copy.persisting ??= this.writeStagedRoutineParts(copy, access).finally(() => {
      copy.persisting = null;
    });
    return copy.persisting;
  }

  /** Never fails: errors are reported in the status. Null once the vault session has ended. */
  private async writeStagedRoutineParts(
    copy: RoutineCopy,
    access: VaultAccess,
  ): Promise<RoutineOfflineStatus | null> {
    // Lists may arrive while a transaction runs, so this looks again after each success. With
    // nothing staged, the vault isn't touched.
    while (copy.hasUnwrittenLists()) {
      const taken = copy.staged;
      // Emptied before the first await, so lists that arrive during the write go into the new
      // object and aren't mistaken for written ones.
      copy.staged = { lists: new Map() };
      try {
        const written = await copy.runTransaction(access, 'meta', async (vault, unlock) => ({
          lastUpdatedAt: await writeRoutineUpdates(vault, copy.identity, taken),
          grantExpiresAt: unlock.expiresAt,
        }));
        copy.markUpToDate({ mode: 'online', ...written });
      } catch (failure) {
        // The session is over, so the lists taken from it are dropped and not kept for a retry.
        if (isOfflineContextChangedError(failure)) return null;
        copy.keepUnwrittenListsForRetry(taken);
        copy.isWriteBlocked = true;
        const { code, message, unlockRequired } = mapRoutineOfflineError(failure);
        // Leaves the loop, as trying again at once would meet the same obstacle. `lastUpdatedAt`
        // keeps the time of the last success.
        return copy.updateRoutineStatus({
          unlockRequired,
          offlineErrorCode: code,
          syncBlockedMessage: unlockRequired ? PERSIST_NEEDS_UNLOCK : message,
        });
      }
    }
    return copy.status;
  }

  private async readRoutineOffline<Found extends { updatedAt: string | null }>(
    identity: OfflineIdentity,
    area: RoutineArea,
    find: (vault: VaultTransaction) => Promise<Found>,
  ): Promise<Found & { status: RoutineOfflineStatus }> {
    if (!this.deps.isSupported()) throw mapRoutineOfflineError('SERVER_AUTHORIZATION_NOT_CONFIGURED');
    // Uses the throwing variant: a reader needs either data or an error, so a changed user can't
    // end in a quiet null here.
    const copy = this.getRoutineCopy(identity);
    try {
      const { found, grantExpiresAt } = await copy.runTransaction(
        'confirmed',
        area,
        async (vault, unlock) => ({
          found: await find(vault),
          grantExpiresAt: unlock.expiresAt,
        }),
      );
      const { updatedAt: lastUpdatedAt } = found;
      // `lastUpdatedAt` is the age of the list just read, not the time of reading.
      return {
        ...found,
        status: copy.markUpToDate({ mode: 'offline-local', lastUpdatedAt, grantExpiresAt }),
      };
    } catch (failure) {
      // Passed on unmapped and without touching the status, so callers can still recognise that
      // the user has changed.
      if (isOfflineContextChangedError(failure)) throw failure;
      const error = mapRoutineOfflineError(failure);
      const { code, message, unlockRequired } = error;
      copy.updateRoutineStatus({
        mode: 'offline-local',
        unlockRequired,
        offlineErrorCode: code,
        offlineErrorMessage: message,
      });
      throw error;
    }
  }

  /**
   * Guards storing and changing. The two offline reads of scopes and lists don't ask it;
   * `assertRoutineOfflinePermission` refuses them with an error the user can read.
   */
  private canStoreRoutineLists(identity: OfflineIdentity): boolean {
    return this.deps.isSupported() && identity.canOperateExecutions;
  }

  /** Null if this user isn't the current one any more. */
  private findRoutineCopy(identity: OfflineIdentity): RoutineCopy | null {
    try {
      return this.getRoutineCopy(identity);
    } catch (failure) {
      if (isOfflineContextChangedError(failure)) return null;
      throw failure;
    }
  }

  private getRoutineCopy(identity: OfflineIdentity): RoutineCopy {
    const vaultSession = this.deps.vaultSession(identity);
    // A copy keeps the identity of the call that created it.
    const copy = this.copies.get(vaultSession) ?? new RoutineCopy(identity, vaultSession);
    this.copies.set(vaultSession, copy);
    return copy;
  }
}
