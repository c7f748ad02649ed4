/**
 * Asks the server about executions that have left the work package while the phone still has the worker's answers. The
 * worker may discard the answers only if the execution has ended.
 */
import { errorCodeForEndedStatus, WORK_PACKAGE_CONFLICT_CODES } from '../localFirst/records/errorCodes';
import type { RemovedExecutionStatus } from '../transports/packageTransports';
import type { OfflineIdentity } from '../vault/offlineAvailability';
import type { PackageDeps } from './coordinator';
import type { WorkPackageStore } from './workPackageStore';

const REMOVED_STATUS_PROBE_INTERVAL_MS = 5 * 60_000;

export interface ProbeOutcome {
  checked: number;
  /** Executions that can't be filled any more. */
  endedIds: string[];
}

interface Probe {
  status: Promise<RemovedExecutionStatus>;
  requestedAt: number;
  /** Missing until the response arrives. Later callers share the request. */
  found?: RemovedExecutionStatus;
}

export class RemovedExecutions {
  /** Status requests by vault session, so that no other user gets them. */
  private readonly probes = new WeakMap<object, Map<string, Probe>>();

  constructor(
    private readonly deps: PackageDeps,
    private readonly store: WorkPackageStore,
    private readonly changed: (identity: OfflineIdentity) => void,
  ) {}

  /**
   * Checks the server's status of these executions, or of all that conflict with the work package. `force` ignores the
   * interval between two checks.
   */
  async reconcileRemovedConflictsOnline(
    identity: OfflineIdentity,
    ids?: readonly string[],
    { force = false } = {},
  ): Promise<ProbeOutcome> {
    const outcome: ProbeOutcome = { checked: 0, endedIds: [] };
    if (!this.deps.supported(identity) || !this.deps.connected()) return outcome;
    const vaultSession = this.deps.vaultSession(identity);
    const known = this.probes.get(vaultSession) ?? new Map<string, Probe>();
    this.probes.set(vaultSession, known);

    const requestedIds = ids ?? (await this.store.listConflictIds(identity, WORK_PACKAGE_CONFLICT_CODES));
    const due = [...new Set(requestedIds)].filter((id) => id && isStatusCheckDue(known.get(id), force));
    if (due.length === 0) return outcome;
    const grant = await vaultSession.transaction('local', async (_, unlock) => unlock.grant);
    for (const id of due) {
      if (!vaultSession.isCurrent() || !this.deps.connected()) break;
      const earlier = known.get(id);
      const probe =
        earlier && !earlier.found ? earlier : this.requestExecutionStatus(id, grant, identity.serverId);
      known.set(id, probe);
      outcome.checked += 1;
      probe.found = await probe.status;
      if (errorCodeForEndedStatus(probe.found)) outcome.endedIds.push(id);
      // if the vault can't store the status now, the next check requests it again
      await this.applyServerStatus(identity, id, probe.found).catch(() => known.delete(id));
    }
    return outcome;
  }

  private requestExecutionStatus(id: string, grant: string, serverId: string): Probe {
    const status = this.deps.probeRemovedExecutionStatus(id, grant, serverId);
    return { status, requestedAt: performance.now() };
  }

  private async applyServerStatus(
    identity: OfflineIdentity,
    id: string,
    status: RemovedExecutionStatus,
  ): Promise<void> {
    const { executions, removeFromLists } = this.deps;
    if (status === 'TRANSIENT') return;
    const ending = errorCodeForEndedStatus(status);
    const isDeletedOrCancelled = status === 'CANCELADA' || status === 'DELETED';
    if (!isDeletedOrCancelled && (await executions.removeExecutionCopyIfContinuedElsewhere(identity, id))) {
      await removeFromLists(identity, [id]).catch(() => {});
      this.changed(identity);
    } else if (ending) await this.recordExecutionEnd(identity, id, ending);
  }

  /** Deletes the phone's copy, unless the worker has begun the execution: then the worker must discard the copy. */
  async recordExecutionEnd(identity: OfflineIdentity, id: string, conflict: string) {
    const { executions, removeFromLists } = this.deps;
    if (!this.deps.supported(identity)) return { changed: false, retired: false };
    const retired = await executions.retirePristine(identity, id);
    if (!retired) await executions.markPackageConflict(identity, id, conflict);
    const outcome = await this.store.recordExecutionEnd(identity, id, { retired, conflict });
    await removeFromLists(identity, [id]).catch(() => {});
    // reports a change even if the index is the same, as the phone's copy may have been deleted
    this.changed(identity);
    return outcome;
  }
}

/** A cancelled execution stays cancelled; any other status is checked again after the interval. */
function isStatusCheckDue(probe: Probe | undefined, force: boolean): boolean {
  if (!probe?.found) return true;
  if (probe.found === 'CANCELADA') return false;
  const isOld = performance.now() - probe.requestedAt >= REMOVED_STATUS_PROBE_INTERVAL_MS;
  return force || isOld || probe.found === 'TRANSIENT';
}
