/**
 * Keeps the last lists that the worker saw with a connection, for times without one. What the server sent is
 * staged first and written as soon as the vault lets it be: a screen lock that was refused loses nothing, and isn't
 * asked for again until the worker wants it.
 */
import type { RoutineScope } from '../../form/executionLists/routineParameters';
import type { RoutineScopes } from '../../form/records/executionRecords';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { number, orNull, record } from '../../text/data/door';
import type { OfflinePeriod, VaultAccess } from '../vault/authorization/guard';
import { isOfflineContextChangedError } from '../vault/authorization/offlineContext';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import { mapRoutineOfflineError } from './routineErrors';
import { assertRoutineOfflinePermission, type RoutineArea } from './routinePermission';
import {
  ROUTINE_AUTO_PREPARATION_KEY,
  type RoutineKind,
  type RoutineRows,
  readOwnRecord,
} from './routineRecords';
import {
  patchExecutionRows,
  readMeta,
  readQueue,
  readScopes,
  type StagedRoutine,
  startedRow,
  writeStaged,
} from './routineSnapshots';

interface RoutineWorld {
  isSupported(): boolean;
  /** Whether nobody would be asked for the screen lock. */
  isVaultOpen(identity: OfflineIdentity): boolean;
  period(identity: OfflineIdentity): OfflinePeriod;
}

/** What the worker is told of the phone's copy. */
export interface RoutineOfflineStatus {
  mode: 'online' | 'offline-local';
  lastUpdatedAt: string | null;
  /** As the phone says it. */
  grantExpiresAt: unknown;
  unlockRequired: boolean;
  offlineErrorCode: string | null;
  offlineErrorMessage: string | null;
  syncBlockedMessage: string | null;
}

const FRESH: RoutineOfflineStatus = {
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

/** What is known of one person's copy, as long as server, sign-in and rights stay the same. */
class Desk {
  status: RoutineOfflineStatus = FRESH;
  staged: StagedRoutine = { lists: new Map() };
  persisting: Promise<RoutineOfflineStatus | null> | null = null;
  /** The last writing failed: the next one waits until the vault is open, or the worker wants it. */
  isBlocked = false;

  constructor(
    readonly identity: OfflineIdentity,
    readonly period: OfflinePeriod,
  ) {}

  update(changes: Partial<RoutineOfflineStatus>): RoutineOfflineStatus {
    this.status = { ...this.status, ...changes };
    return this.status;
  }

  settle(
    changes: Pick<RoutineOfflineStatus, 'mode' | 'lastUpdatedAt' | 'grantExpiresAt'>,
  ): RoutineOfflineStatus {
    this.isBlocked = false;
    return this.update({ ...FRESH, ...changes });
  }

  hasStaged(): boolean {
    return this.staged.scopes !== undefined || this.staged.lists.size > 0;
  }

  /** What could not be written waits again, unless something newer has come meanwhile. */
  stageAgain(taken: StagedRoutine): void {
    this.staged = {
      ...taken,
      ...this.staged,
      lists: new Map([...taken.lists, ...this.staged.lists]),
    };
  }

  transact<Result>(
    access: VaultAccess,
    area: RoutineArea,
    work: (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>,
  ): Promise<Result> {
    return this.period.transaction(access, async (vault, unlock) => {
      assertRoutineOfflinePermission(this.identity, unlock, area);
      return work(vault, unlock);
    });
  }
}

export class RoutineOfflineCoordinator {
  private readonly desks = new WeakMap<OfflinePeriod, Desk>();

  constructor(private readonly world: RoutineWorld) {}

  getStatus(identity: OfflineIdentity): RoutineOfflineStatus | null {
    return this.world.isSupported() ? (this.findDesk(identity)?.status ?? null) : null;
  }

  async stageAndPersistScopes(identity: OfflineIdentity, scopes: RoutineScopes) {
    return this.stage(identity, (staged) => {
      staged.scopes = scopes;
    });
  }

  /** Written together with the next list: nobody is asked for their screen lock because of a few words. */
  stageNomenclaturas(identity: OfflineIdentity, nomenclaturas: object): void {
    const desk = this.mayKeep(identity) && this.findDesk(identity);
    if (desk) desk.staged.nomenclaturas = nomenclaturas;
  }

  /** Null while the vault is closed, too. */
  async readNomenclaturasOffline(identity: OfflineIdentity): Promise<object | null> {
    const desk = this.mayKeep(identity) && this.findDesk(identity);
    if (!desk) return null;
    const reading = desk.transact('local', 'meta', (vault) => readMeta(vault, identity));
    return (await reading.catch(() => null))?.nomenclaturas ?? null;
  }

  async stageAndPersistQueue<Kind extends RoutineKind>(
    identity: OfflineIdentity,
    kind: Kind,
    scope: RoutineScope,
    items: RoutineRows[Kind][],
  ) {
    return this.stage(identity, (staged) => {
      staged.lists.set(`${kind}:${scope}`, { kind, scope, items });
    });
  }

  /** For the button with which the worker opens the vault after having refused to. */
  async retryUnlockAndPersist(identity: OfflineIdentity): Promise<RoutineOfflineStatus | null> {
    const desk = this.mayKeep(identity) && this.findDesk(identity);
    if (!desk) return null;
    return this.persist(desk, 'unlock');
  }

  async readScopesOffline(identity: OfflineIdentity) {
    return this.read(identity, 'meta', (vault) => readScopes(vault, identity));
  }

  async readQueueOffline<Kind extends RoutineKind>(
    identity: OfflineIdentity,
    kind: Kind,
    scope: RoutineScope,
  ) {
    return this.read(identity, kind, (vault) => readQueue(vault, identity, kind, scope));
  }

  async recordAutoPreparation(identity: OfflineIdentity, coverage: object): Promise<void> {
    if (!this.mayKeep(identity)) return;
    await this.deskOf(identity).transact('unlock', 'execucoes', (vault) =>
      vault.put(ROUTINE_AUTO_PREPARATION_KEY, { schemaVersion: 1, ...identity, coverage }),
    );
  }

  async readAutoPreparation(identity: OfflineIdentity): Promise<object | null> {
    if (!this.mayKeep(identity)) return null;
    return this.deskOf(identity).transact('unlock', 'execucoes', async (vault) => {
      const stored = await vault.get(ROUTINE_AUTO_PREPARATION_KEY);
      const record = readOwnRecord(autoPreparation, stored, identity);
      return record?.schemaVersion === 1 ? record.coverage : null;
    });
  }

  /** The worker's first answer has started the execution. */
  async confirmExecutionInProgress(identity: OfflineIdentity, executionId: string): Promise<void> {
    const desk = await this.deskAtRest(identity);
    await desk?.transact('unlock', 'execucoes', (vault, unlock) =>
      patchExecutionRows(vault, identity, (rows) => rows.map((row) => startedRow(row, executionId, unlock))),
    );
  }

  async removeExecutionsFromRoutineSnapshots(
    identity: OfflineIdentity,
    ids: readonly string[],
  ): Promise<void> {
    const desk = ids.length > 0 ? await this.deskAtRest(identity) : null;
    if (!desk) return;
    const isKept = ({ id }: { id: string }) => !ids.includes(id);
    for (const list of desk.staged.lists.values()) {
      if (list.kind === 'execucoes') list.items = list.items.filter(isKept);
    }
    await desk.transact('unlock', 'execucoes', (vault) =>
      patchExecutionRows(vault, identity, (rows) => rows.filter(isKept)),
    );
  }

  /** For changes to rows: a list that is just being written would undo them, be it stored or staged again. */
  private async deskAtRest(identity: OfflineIdentity): Promise<Desk | null> {
    if (!this.mayKeep(identity)) return null;
    const desk = this.deskOf(identity);
    await desk.persisting;
    return desk;
  }

  private async stage(
    identity: OfflineIdentity,
    add: (staged: StagedRoutine) => void,
  ): Promise<RoutineOfflineStatus | null> {
    const desk = this.mayKeep(identity) && this.findDesk(identity);
    if (!desk) return null;
    add(desk.staged);
    return desk.isBlocked && !this.world.isVaultOpen(identity) ? desk.status : this.persist(desk);
  }

  private persist(desk: Desk, access: VaultAccess = 'confirmed'): Promise<RoutineOfflineStatus | null> {
    desk.persisting ??= this.writeAll(desk, access).finally(() => {
      desk.persisting = null;
    });
    return desk.persisting;
  }

  /** Never fails: what went wrong stands in the status. Null once somebody else is at work. */
  private async writeAll(desk: Desk, access: VaultAccess): Promise<RoutineOfflineStatus | null> {
    while (desk.hasStaged()) {
      const taken = desk.staged;
      desk.staged = { lists: new Map() };
      try {
        const written = await desk.transact(access, 'meta', async (vault, unlock) => ({
          lastUpdatedAt: await writeStaged(vault, desk.identity, taken),
          grantExpiresAt: unlock.expiresAt,
        }));
        desk.settle({ mode: 'online', ...written });
      } catch (failure) {
        if (isOfflineContextChangedError(failure)) return null;
        desk.stageAgain(taken);
        desk.isBlocked = true;
        const { code, message, unlockRequired } = mapRoutineOfflineError(failure);
        return desk.update({
          unlockRequired,
          offlineErrorCode: code,
          syncBlockedMessage: unlockRequired ? PERSIST_NEEDS_UNLOCK : message,
        });
      }
    }
    return desk.status;
  }

  private async read<Found extends { updatedAt: string | null }>(
    identity: OfflineIdentity,
    area: RoutineArea,
    find: (vault: VaultTransaction) => Promise<Found>,
  ): Promise<Found & { status: RoutineOfflineStatus }> {
    if (!this.world.isSupported()) throw mapRoutineOfflineError('SERVER_AUTHORIZATION_NOT_CONFIGURED');
    const desk = this.deskOf(identity);
    try {
      const { found, grantExpiresAt } = await desk.transact('confirmed', area, async (vault, unlock) => ({
        found: await find(vault),
        grantExpiresAt: unlock.expiresAt,
      }));
      const { updatedAt: lastUpdatedAt } = found;
      return { ...found, status: desk.settle({ mode: 'offline-local', lastUpdatedAt, grantExpiresAt }) };
    } catch (failure) {
      if (isOfflineContextChangedError(failure)) throw failure;
      const error = mapRoutineOfflineError(failure);
      const { code, message, unlockRequired } = error;
      desk.update({
        mode: 'offline-local',
        unlockRequired,
        offlineErrorCode: code,
        offlineErrorMessage: message,
      });
      throw error;
    }
  }

  private mayKeep(identity: OfflineIdentity): boolean {
    return this.world.isSupported() && identity.canOperateExecutions;
  }

  /** Null for somebody who is no longer the one at work. */
  private findDesk(identity: OfflineIdentity): Desk | null {
    try {
      return this.deskOf(identity);
    } catch (failure) {
      if (isOfflineContextChangedError(failure)) return null;
      throw failure;
    }
  }

  private deskOf(identity: OfflineIdentity): Desk {
    const period = this.world.period(identity);
    const desk = this.desks.get(period) ?? new Desk(identity, period);
    this.desks.set(period, desk);
    return desk;
  }
}
