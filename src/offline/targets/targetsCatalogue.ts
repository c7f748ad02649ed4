/**
 * The phone's copy of all targets that the user may see, for use without a connection. Only a complete download
 * replaces it.
 */
import { TARGET_PERMISSIONS } from '../../client/session/permissionLists';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { throwCoded } from '../../text/data/codedErrors';
import type { VaultAccess, VaultSession } from '../vault/authorization/guard';
import type { VaultTransaction } from '../vault/transactions/vaultTransaction';
import {
  readTargetsCatalogRecords,
  TARGETS_SCHEMA,
  type TargetsCatalogue,
  writeTargetsCatalogRecords,
} from './targetsCatalogRecords';
import { downloadTargets, type TargetsServer } from './targetsDownload';

export interface TargetsDeps {
  /** Null in a browser, and without a login. */
  vaultSession(): VaultSession | null;
  /** Permissions of the login session. Those of the offline grant are checked separately. */
  permissions(): readonly string[];
  isOffline(): boolean;
  server: TargetsServer;
}

const REFRESH_INTERVAL = 5 * 60_000;

const maySeeTargets = (permissions: readonly string[]) =>
  ['*', ...TARGET_PERMISSIONS].some((code) => permissions.includes(code));

/** State of the downloads of one vault session. */
interface DownloadState {
  running?: Promise<TargetsCatalogue>;
  refreshedAt?: number;
}

export class TargetsCatalogueCopy {
  private readonly downloadStates = new WeakMap<VaultSession, DownloadState>();

  constructor(private readonly deps: TargetsDeps) {}

  /** Null if this phone has no copy yet. */
  async readStoredTargets(access: VaultAccess = 'unlock'): Promise<TargetsCatalogue | null> {
    return runTargetsTransaction(this.requireVaultSession(), access, readTargetsCatalogRecords);
  }

  /** Simultaneous callers share one download. */
  async syncTargets(): Promise<TargetsCatalogue> {
    const vaultSession = this.requireVaultSession();
    const downloadState = this.getDownloadState(vaultSession);
    downloadState.running ??= this.downloadAndStoreTargets(vaultSession).finally(() => {
      downloadState.running = undefined;
    });
    return downloadState.running;
  }

  /**
   * Downloads the targets if the last automatic download was some minutes ago, or if an older version of the app stored
   * the copy.
   */
  async syncTargetsIfDue(): Promise<void> {
    const vaultSession = this.requireVaultSession();
    if (this.deps.isOffline()) return;
    const memory = this.getDownloadState(vaultSession);
    const { refreshedAt = Number.NEGATIVE_INFINITY } = memory;
    const isDue = performance.now() - refreshedAt >= REFRESH_INTERVAL;
    if (!isDue && !(await this.hasOutdatedTargets(vaultSession))) return;
    memory.refreshedAt = performance.now();
    await this.syncTargets();
  }

  private async hasOutdatedTargets(vaultSession: VaultSession): Promise<boolean> {
    const stored = await runTargetsTransaction(vaultSession, 'confirmed', readTargetsCatalogRecords).catch(
      () => null,
    );
    return stored !== null && stored.schemaVersion !== TARGETS_SCHEMA;
  }

  private async downloadAndStoreTargets(vaultSession: VaultSession): Promise<TargetsCatalogue> {
    if (this.deps.isOffline()) throwCoded('TARGETS_NETWORK_UNAVAILABLE');
    const targets = await downloadTargets(this.deps.server, () => vaultSession.assertCurrent());
    const catalogue = { targets, receivedAt: new Date().toISOString(), schemaVersion: TARGETS_SCHEMA };
    await runTargetsTransaction(vaultSession, 'confirmed', (vault) =>
      writeTargetsCatalogRecords(vault, catalogue),
    );
    return catalogue;
  }

  private requireVaultSession(): VaultSession {
    const vaultSession = this.deps.vaultSession() ?? throwCoded('TARGETS_SESSION_REQUIRED');
    return maySeeTargets(this.deps.permissions()) ? vaultSession : throwCoded('TARGETS_PERMISSION_DENIED');
  }

  private getDownloadState(vaultSession: VaultSession): DownloadState {
    const memory = this.downloadStates.get(vaultSession) ?? {};
    this.downloadStates.set(vaultSession, memory);
    return memory;
  }
}

function runTargetsTransaction<Result>(
  vaultSession: VaultSession,
  access: VaultAccess,
  work: (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>,
): Promise<Result> {
  return vaultSession.transaction(access, async (vault, unlock) => {
    if (!maySeeTargets(unlock.permissions)) throwCoded('TARGETS_GRANT_DENIED');
    return work(vault, unlock);
  });
}
