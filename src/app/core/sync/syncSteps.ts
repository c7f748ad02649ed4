/** The steps of a sync: sends what waits on the phone, then updates the phone's copy and the lists. */
import { ApiClient } from '../../../client/apiClient';
import { responseData } from '../../../client/responses';
import type { RoutineScope } from '../../../form/executionLists/routineParameters';
import {
  type RoutineRow,
  reviewRoutineRow,
  routineRow,
  routineScopes,
} from '../../../form/records/executionRecords';
import {
  mobileWorkPackageCoordinator,
  offlineManualCreationCoordinator,
  routineOfflineCoordinator,
} from '../../../offline/offlineStores';
import type { RoutineOfflineStatus } from '../../../offline/routine/routineCoordinator';
import { receiveMobileTargetsAutomatically } from '../../../offline/targets/mobileTargetsCatalog';
import {
  type OfflineIdentity,
  resolveCurrentRoutineOfflineIdentity,
} from '../../../offline/vault/offlineAvailability';
import { sendWaitingWork } from '../../../offline/waitingWork';
import { list } from '../../../text/data/schema';
import { fingerprintJson } from './fingerprint';
import { addVocabularyToNextVaultWrite } from './phoneVocabulary';
import type { SyncContext } from './syncContext';

/** Hashes of the lists, by which the next sync detects changes. */
export type SyncDependencyDelta = Partial<Record<'ownExecHash' | 'teamExecHash', string>>;

export interface RoutineExecutionSnapshot {
  proprias: RoutineRow[];
  equipe: RoutineRow[];
  hasSubordinates: boolean;
}

/** Returns null in a browser, which stores no data for offline use. */
export const syncIdentityOf = ({ usuarioId, empresaId, canOperateExecutions }: SyncContext) =>
  resolveCurrentRoutineOfflineIdentity({ usuarioId, empresaId, canOperateExecutions });

const STRUCTURE_MAX_AGE = 15 * 60_000;

export async function syncOutbox(context: SyncContext, isCurrent?: () => boolean) {
  const identity = syncIdentityOf(context);
  return identity ? sendWaitingWork(identity, isCurrent) : { synced: 0 };
}

const isRoutineStored = (status: RoutineOfflineStatus | null) =>
  status !== null && !status.offlineErrorCode && !status.unlockRequired;

export async function syncDependencies(
  context: SyncContext,
  delta: SyncDependencyDelta = {},
  isCurrent: () => boolean = () => true,
) {
  const identity = syncIdentityOf(context);
  const { canAccessExecutions, canAccessReviews } = context;
  const lists = new RoutineListSync(identity, { ...delta }, isCurrent);
  if (canAccessExecutions || canAccessReviews) await lists.syncWhetherUserHasTeam();
  if (canAccessExecutions) await lists.syncExecutions();
  if (canAccessReviews) await lists.syncReviews();

  let hasNewWork = false;
  if (identity && context.canOperateExecutions && isCurrent()) {
    // a failed download continues with the next sync
    const download = await mobileWorkPackageCoordinator.sync(identity).catch(() => null);
    hasNewWork = (download?.received ?? 0) > 0;
  }
  if (identity && isCurrent()) await updateOfflineSelectionLists(identity, context);
  return {
    changed: lists.hasChanged || hasNewWork,
    nextDelta: lists.delta,
    ...(canAccessExecutions && lists.areStored && { executionSnapshot: lists.getExecutionSnapshot() }),
  };
}

/**
 * Updates the options that the worker can choose from without a connection. Errors are ignored, as the previous ones
 * still work.
 */
async function updateOfflineSelectionLists(identity: OfflineIdentity, context: SyncContext): Promise<void> {
  if (context.canCreateIndividualExecution) {
    const options = { includeTargets: false, structureMaxAgeMs: STRUCTURE_MAX_AGE };
    await offlineManualCreationCoordinator.syncOfflineCreationCatalog(identity, options).catch(() => {});
  }
  if (context.canAccessTargets) await receiveMobileTargetsAutomatically().catch(() => {});
}

/** Reads the worker's lists one after the other, and stores those that have changed in the phone's copy. */
class RoutineListSync {
  hasChanged = false;
  areStored = true;
  private hasTeam = false;
  private readonly rows: Record<RoutineScope, RoutineRow[]> = { PROPRIAS: [], EQUIPE: [] };

  constructor(
    private readonly identity: OfflineIdentity | null,
    readonly delta: SyncDependencyDelta,
    private readonly isCurrent: () => boolean,
  ) {}

  getExecutionSnapshot(): RoutineExecutionSnapshot {
    return { proprias: this.rows.PROPRIAS, equipe: this.rows.EQUIPE, hasSubordinates: this.hasTeam };
  }

  async syncWhetherUserHasTeam(): Promise<void> {
    const scopes = await responseData(ApiClient.get('/execucoes/minha-rotina/escopos'), routineScopes);
    if (!this.isCurrent()) return;
    this.hasTeam = scopes.hasSubordinates;
    if (!this.identity) return;
    addVocabularyToNextVaultWrite(this.identity);
    const status = await routineOfflineCoordinator.stageAndPersistScopes(this.identity, scopes);
    if (!isRoutineStored(status)) this.areStored = false;
  }

  async syncExecutions(): Promise<void> {
    await this.syncExecutionList('PROPRIAS', 'ownExecHash');
    if (this.hasTeam) await this.syncExecutionList('EQUIPE', 'teamExecHash');
  }

  private async syncExecutionList(escopo: RoutineScope, hashName: keyof SyncDependencyDelta): Promise<void> {
    if (!this.isCurrent()) return;
    const request = ApiClient.get('/execucoes/minha-rotina', { params: { escopo } });
    const rows = await responseData(request, list(routineRow));
    if (!this.isCurrent()) return;
    this.rows[escopo] = rows;
    const fingerprint = fingerprintJson(rows);
    if (fingerprint === this.delta[hashName]) return;
    const { identity } = this;
    const status =
      identity && (await routineOfflineCoordinator.stageAndPersistQueue(identity, 'execucoes', escopo, rows));
    if (identity && !isRoutineStored(status)) {
      // keeps the old hash, so that the next sync stores this list again
      this.areStored = false;
      return;
    }
    this.hasChanged = true;
    this.delta[hashName] = fingerprint;
  }

  /** Only updates the phone's copy, as screens load their reviews themselves. */
  async syncReviews(): Promise<void> {
    const { identity } = this;
    if (!identity) return;
    const scopes: RoutineScope[] = this.hasTeam ? ['PROPRIAS', 'EQUIPE'] : ['PROPRIAS'];
    for (const escopo of scopes) {
      if (!this.isCurrent()) return;
      const request = ApiClient.get('/execucoes/minha-rotina/revisoes', { params: { escopo } });
      // if this fails, the phone keeps its previous list until the next sync
      const rows = await responseData(request, list(reviewRoutineRow)).catch(() => null);
      if (rows && this.isCurrent()) {
        await routineOfflineCoordinator.stageAndPersistQueue(identity, 'revisoes', escopo, rows);
      }
    }
  }
}
