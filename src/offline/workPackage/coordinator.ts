/**
 * Downloads the worker's open executions page by page (the work package), and prepares those that can be filled without
 * a connection. Removes executions that are no longer assigned to the worker. After an interruption, the next download
 * continues with what is still missing.
 */
import { RECONCILIATION_ENABLED, WORK_PACKAGE_ENABLED } from '../../boot/buildSettings';
import type { ExecutionRecord } from '../../form/records/executionRecords';
import type { FormSection } from '../../form/records/formRecords';
import type { OfflineBinding } from '../../form/records/uploadRecords';
import type {
  WorkPackageManifest,
  WorkPackagePage,
  WorkPackageRequest,
} from '../../form/records/workPackageRecords';
import { CodedError } from '../../text/data/codedErrors';
import { assertConsultationGrant, bindingFromGrant } from '../localFirst/binding';
import type { ExecutionPreparation } from '../localFirst/runner/preparation';
import { localFirstErrorCode } from '../localFirst/runner/queueSync';
import { ANY_EXECUTION } from '../localFirst/store/localFirstStore';
import type { probeRemovedExecutionStatus } from '../transports/packageTransports';
import type { VaultSession } from '../vault/authorization/guard';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import { type ValidatedPage, validateWorkPackagePage } from './pageValidation';
import { buildExecutionStructure, storeDownloadedExecution, storeNewExecutions } from './receivedItems';
import { RemovedExecutions } from './removedExecutions';
import type { WorkItem } from './workPackageRecords';
import { WorkPackageStore } from './workPackageStore';

export interface PackageDeps {
  supported(identity: OfflineIdentity): boolean;
  connected(): boolean;
  vaultSession(identity: OfflineIdentity): VaultSession;
  download(request: WorkPackageRequest, grant: string, serverId: string): Promise<WorkPackagePage>;
  probeRemovedExecutionStatus: typeof probeRemovedExecutionStatus;
  executions: ExecutionPreparation;
  /** Removes executions from the lists that the phone keeps for offline use. */
  removeFromLists(identity: OfflineIdentity, ids: readonly string[]): Promise<void>;
  /** Called when the work package's index has changed. */
  changed(identity: OfflineIdentity): void;
  /** Called with the ids of new and changed executions, to send answers again that the server had refused. */
  arrivedAnew?(identity: OfflineIdentity, ids: readonly string[]): Promise<unknown>;
  /** Sends finished executions again that the server had refused, but may accept now. */
  sendAgain?(identity: OfflineIdentity): void;
  /** Only in builds with reconciliation: downloads the server's answers, to compare them with later ones. */
  downloadBaselines?(identity: OfflineIdentity): Promise<void>;
  /** Caches an execution's form, which workers also need to create executions without a connection. */
  keepForm?(identity: OfflineIdentity, execution: ExecutionRecord, sections: FormSection[]): void;
}

export interface DownloadResult {
  /** Number of executions that were new or changed. */
  received: number;
  complete: boolean;
  bytes: number;
  calls: number;
}

const MAX_ATTEMPTS = 3;
/** Milliseconds after which the next execution is stored, although one still waits for an image of its form. */
const IMAGE_DELAY = 2000;
const RETRY_INTERVAL_MS = 120_000;
const CHANGED_DURING_READ = 'WORK_PACKAGE_CHANGED_DURING_READ';

interface Download {
  identity: OfflineIdentity;
  vaultSession: VaultSession;
  binding: OfflineBinding;
  grant: string;
  result: DownloadResult;
  arrivedIds: string[];
  /** Finished executions that the server had refused, but now lists as the worker's again. */
  refusedIds: string[];
  downloadState: DownloadState;
  /** Whether to retry failed preparations even if the last failure was only a moment ago. */
  retryPreparations: boolean;
  /** Executions whose last preparation failed. */
  failed: Set<string>;
  /** Ids of forms that were already cached during this download. */
  forms: Set<string>;
}

/** State of the downloads of one vault session. */
interface DownloadState {
  running?: Promise<DownloadResult>;
  /** Time of the last failed preparation; undefined once all have succeeded. */
  failedAt?: number;
}

export class MobileWorkPackageCoordinator {
  readonly store: WorkPackageStore;
  private readonly removedExecutions: RemovedExecutions;
  private readonly downloadStates = new WeakMap<VaultSession, DownloadState>();
  private activeDownloads = 0;
  /** Part of the index revision, so that readers notice every change, even if it restores an earlier content. */
  private changeCount = 0;

  constructor(private readonly deps: PackageDeps) {
    this.store = new WorkPackageStore(deps.vaultSession);
    this.removedExecutions = new RemovedExecutions(deps, this.store, (identity) =>
      this.reportWorkPackageChange(identity),
    );
  }

  hasActiveSync(): boolean {
    return this.activeDownloads > 0;
  }

  async readRoutine(identity: OfflineIdentity) {
    this.assertOfflineSupported(identity);
    const { changeCount } = this;
    const routine = await this.store.read(identity);
    return { ...routine, indexRevision: `${changeCount}:${routine.indexRevision}` };
  }

  /** Returns a revision that changes with the list: rows that were read at the same revision are still valid. */
  async readRoutineIndexRevision(identity: OfflineIdentity): Promise<string> {
    this.assertOfflineSupported(identity);
    const { changeCount: changes } = this;
    const digest = await this.store.readIndexRevision(identity);
    return changes === this.changeCount ? `${changes}:${digest}` : CHANGED_DURING_READ;
  }

  reconcileServerCancelled(identity: OfflineIdentity, executionId: string) {
    return this.removedExecutions.recordExecutionEnd(identity, executionId, 'LOCALFIRST_EXECUTION_CANCELLED');
  }

  reconcileRemovedConflictsOnline(
    identity: OfflineIdentity,
    ids?: readonly string[],
    options?: { force?: boolean },
  ) {
    return this.removedExecutions.reconcileRemovedConflictsOnline(identity, ids, options);
  }

  async removeDiscardedExecution(
    identity: OfflineIdentity,
    executionId: string,
  ): Promise<{ changed: boolean }> {
    if (!this.deps.supported(identity)) return { changed: false };
    const outcome = await this.store.removeDiscardedExecution(identity, executionId);
    await this.deps.removeFromLists(identity, [executionId]).catch(() => {});
    if (outcome.changed) this.reportWorkPackageChange(identity);
    return outcome;
  }

  /** Simultaneous callers share one download. Null if the phone can't download now. */
  async sync(identity: OfflineIdentity, { retryPreparations = false } = {}): Promise<DownloadResult | null> {
    if (!WORK_PACKAGE_ENABLED || !this.deps.supported(identity) || !this.deps.connected()) return null;
    const vaultSession = this.deps.vaultSession(identity);
    const downloadState = this.downloadStates.get(vaultSession) ?? {};
    this.downloadStates.set(vaultSession, downloadState);
    downloadState.running ??= this.downloadWorkPackage(
      identity,
      vaultSession,
      downloadState,
      retryPreparations,
    ).finally(() => {
      downloadState.running = undefined;
    });
    return downloadState.running;
  }

  private async downloadWorkPackage(
    identity: OfflineIdentity,
    vaultSession: VaultSession,
    downloadState: DownloadState,
    retryPreparations: boolean,
  ): Promise<DownloadResult> {
    this.activeDownloads += 1;
    const result: DownloadResult = { received: 0, complete: false, bytes: 0, calls: 0 };
    const arrivedIds: string[] = [];
    const refusedIds: string[] = [];
    try {
      const opened = await vaultSession.transaction('confirmed', async (_, unlock) => {
        const binding = bindingFromGrant(identity, unlock, ANY_EXECUTION);
        assertConsultationGrant({ ...identity, ...binding }, unlock);
        return { binding, grant: unlock.grant };
      });
      const download = {
        identity,
        vaultSession,
        result,
        arrivedIds,
        refusedIds,
        downloadState,
        retryPreparations,
        failed: new Set<string>(),
        forms: new Set<string>(),
        ...opened,
      };
      await this.downloadWorkPackageWithRestarts(download);
      return result;
    } catch (failure) {
      if (result.received > 0) this.reportWorkPackageChange(identity);
      throw failure;
    } finally {
      // ignores failures, as answers that can't be sent now are retried later
      if (arrivedIds.length > 0) await this.deps.arrivedAnew?.(identity, arrivedIds).catch(() => {});
      if (refusedIds.length > 0) this.deps.sendAgain?.(identity);
      // not awaited, as there is a request for each execution, and answers are sent only after the download
      if (RECONCILIATION_ENABLED) void this.deps.downloadBaselines?.(identity).catch(() => {});
      this.activeDownloads -= 1;
    }
  }

  /**
   * Restarts the download if the worker's list changes between two pages, as all pages must belong to the same list.
   */
  private async downloadWorkPackageWithRestarts(download: Download): Promise<void> {
    for (let attempt = 1; ; attempt += 1) {
      try {
        const needsRetry = await this.downloadWorkPackagePages(download);
        if (needsRetry) throw new CodedError('WORK_PACKAGE_PREPARATION_PARTIAL');
        download.downloadState.failedAt = undefined;
        return;
      } catch (failure) {
        const hasChanged = localFirstErrorCode(failure) === 'WORK_PACKAGE_CHANGED_RESTART';
        if (!hasChanged || attempt === MAX_ATTEMPTS) throw failure;
      }
    }
  }

  /** Returns whether a preparation must be retried later. */
  private async downloadWorkPackagePages(download: Download): Promise<boolean> {
    const { identity, binding, grant, result, refusedIds, failed } = download;
    const known = await this.store.known(identity, isPreparationRetryDue(download));
    let first: WorkPackageManifest | null = null;
    for (let cursor: string | null = null; ; ) {
      this.assertOnline(download);
      result.calls += 1;
      const requestedAt = performance.now();
      const request: WorkPackageRequest = { version: 1, known, ...(cursor !== null && { cursor }) };
      const response = await this.deps.download(request, grant, identity.serverId);
      const page = await validateWorkPackagePage(response, binding, first);
      // removed executions are handled once, as all pages list the same ones
      const retired = first
        ? new Set<string>()
        : await this.removeUnassignedExecutions(download, page.manifest);
      if (!first)
        refusedIds.push(
          ...(await this.deps.executions.resetBackoffOfListedExecutions(identity, page.manifest)),
        );
      first ??= page.manifest;
      const indexed = await this.storeWorkPackagePage(download, page, { requestedAt, retired });
      result.bytes += page.metrics.byte_count;
      result.complete = indexed.complete;
      cursor = page.next;
      if (cursor === null) {
        if (result.received > 0 || indexed.changed) this.reportWorkPackageChange(identity);
        // ignores a failure, as the screen that shows the conflicts asks the server again
        await this.removedExecutions.reconcileRemovedConflictsOnline(identity).catch(() => {});
        return failed.size > 0 || indexed.preparationFailures > 0;
      }
    }
  }

  private async storeWorkPackagePage(
    download: Download,
    page: ValidatedPage,
    { requestedAt, retired }: { requestedAt: number; retired: ReadonlySet<string> },
  ) {
    const { identity, binding, result, arrivedIds, failed } = download;
    this.cacheDownloadedForms(download, page);
    const discarded = new Set(await this.store.discardedIds(identity));
    const { executions } = this.deps;
    const heldIds = await executions.filterExecutionsOnPhone(
      identity,
      page.items.map(({ id }) => id),
    );
    const arrived = page.items
      .filter(({ id }) => !discarded.has(id))
      .map((item) => ({ item, page, binding, requestedAt, isHeld: heldIds.has(item.id) }));
    const deps = { store: this.store, executions };
    const stored: WorkItem[] = [];
    const count = (received: WorkItem) => {
      stored.push(received);
      result.received += 1;
      arrivedIds.push(received.id);
      if (received.preparation_failed) {
        failed.add(received.id);
        download.downloadState.failedAt = performance.now();
      } else failed.delete(received.id);
    };
    const storedTogether = await storeNewExecutions(identity, arrived, deps);
    storedTogether.forEach(count);
    const isStored = new Set(storedTogether.map(({ id }) => id));
    const running: Promise<void>[] = [];
    try {
      for (const arrivedItem of arrived.filter(({ item }) => !isStored.has(item.id))) {
        this.assertOnline(download);
        const storing = storeDownloadedExecution(identity, arrivedItem, deps).then((received) => {
          if (received) count(received);
        });
        running.push(storing);
        // a form's image may never arrive, so the next execution doesn't wait for it
        await Promise.race([storing, new Promise((resolve) => setTimeout(resolve, IMAGE_DELAY))]);
      }
      await Promise.all(running);
    } catch (failure) {
      await Promise.allSettled(running);
      // keeps what was already stored, so that it needn't be downloaded again
      if (stored.length > 0 && download.vaultSession.isCurrent()) {
        await this.store.indexPage(identity, page, stored, { retired, allowComplete: false });
      }
      throw failure;
    }
    return this.store.indexPage(identity, page, stored, { retired });
  }

  private cacheDownloadedForms({ identity, forms }: Download, page: ValidatedPage): void {
    for (const item of page.items) {
      if (forms.has(item.structure.execution.formulario_id)) continue;
      const { execution, sections } = buildExecutionStructure({ item, page });
      if (sections.length === 0) continue;
      forms.add(execution.formulario_id);
      this.deps.keepForm?.(identity, execution, sections);
    }
  }

  /**
   * Deletes executions that are no longer assigned to the worker, and returns their ids. Executions that the worker has
   * begun stay, marked as a conflict.
   */
  private async removeUnassignedExecutions(
    { identity }: Download,
    { removed }: WorkPackageManifest,
  ): Promise<Set<string>> {
    const { executions } = this.deps;
    const retired = new Set<string>();
    for (const id of removed) {
      if (await executions.retirePristine(identity, id)) retired.add(id);
      else await executions.markPackageConflict(identity, id, 'WORK_PACKAGE_ASSIGNMENT_REMOVED');
    }
    // doesn't wait for the rest of the page, which may fail: the server won't name these executions again
    if (retired.size > 0) await this.deps.removeFromLists(identity, [...retired]).catch(() => {});
    return retired;
  }

  private assertOnline({ vaultSession }: Download): void {
    vaultSession.assertCurrent();
    if (!this.deps.connected()) throw new CodedError('NETWORK_UNAVAILABLE');
  }

  private assertOfflineSupported(identity: OfflineIdentity): void {
    if (!this.deps.supported(identity)) throw new CodedError('WORK_PACKAGE_CONTEXT_UNSUPPORTED');
  }

  private reportWorkPackageChange(identity: OfflineIdentity): void {
    this.changeCount += 1;
    this.deps.changed(identity);
  }
}

const isPreparationRetryDue = ({ downloadState: { failedAt }, retryPreparations }: Download) =>
  retryPreparations || failedAt === undefined || performance.now() - failedAt >= RETRY_INTERVAL_MS;
