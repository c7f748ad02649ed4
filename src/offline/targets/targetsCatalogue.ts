/**
 * The phone's copy of all targets that the user may see, for use without a connection. Only a complete download
 * replaces it.
 */
import { TARGET_PERMISSIONS } from '../../client/session/permissionLists';
import type { UnlockRecord } from '../../native/tovalinOffline';
import { throwCoded } from '../../text/data/codedErrors';
import type { OfflinePeriod, VaultAccess } from '../vault/authorization/guard';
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
  period(): OfflinePeriod | null;
  /** Permissions of the login session. Those of the offline grant are checked, too. */
  permissions(): readonly string[];
  isOffline(): boolean;
  server: TargetsServer;
}

const REFRESH_INTERVAL = 5 * 60_000;

const maySeeTargets = (permissions: readonly string[]) =>
  ['*', ...TARGET_PERMISSIONS].some((code) => permissions.includes(code));

/** State of the downloads of one vault session. */
interface Memory {
  running?: Promise<TargetsCatalogue>;
  refreshedAt?: number;
}

export class TargetsCatalogueCopy {
  private readonly memories = new WeakMap<OfflinePeriod, Memory>();

  constructor(private readonly deps: TargetsDeps) {}

  /** Null if this phone has no copy yet. */
  async read(access: VaultAccess = 'unlock'): Promise<TargetsCatalogue | null> {
    return inVault(this.period(), access, readTargetsCatalogRecords);
  }

  /** Simultaneous callers share one download. */
  async sync(): Promise<TargetsCatalogue> {
    const period = this.period();
    const memory = this.memoryOf(period);
    memory.running ??= this.download(period).finally(() => {
      memory.running = undefined;
    });
    return memory.running;
  }

  /**
   * Downloads the targets if the last automatic download was some minutes ago, or if an older version of the app stored
   * the copy.
   */
  async receive(): Promise<void> {
    const period = this.period();
    if (this.deps.isOffline()) return;
    const memory = this.memoryOf(period);
    const { refreshedAt = Number.NEGATIVE_INFINITY } = memory;
    const isDue = performance.now() - refreshedAt >= REFRESH_INTERVAL;
    if (!isDue && !(await this.isOutdated(period))) return;
    memory.refreshedAt = performance.now();
    await this.sync();
  }

  private async isOutdated(period: OfflinePeriod): Promise<boolean> {
    const stored = await inVault(period, 'confirmed', readTargetsCatalogRecords).catch(() => null);
    return stored !== null && stored.schemaVersion !== TARGETS_SCHEMA;
  }

  private async download(period: OfflinePeriod): Promise<TargetsCatalogue> {
    if (this.deps.isOffline()) throwCoded('TARGETS_NETWORK_UNAVAILABLE');
    const targets = await downloadTargets(this.deps.server, () => period.assertCurrent());
    const catalogue = { targets, receivedAt: new Date().toISOString(), schemaVersion: TARGETS_SCHEMA };
    await inVault(period, 'confirmed', (vault) => writeTargetsCatalogRecords(vault, catalogue));
    return catalogue;
  }

  private period(): OfflinePeriod {
    const period = this.deps.period() ?? throwCoded('TARGETS_SESSION_REQUIRED');
    return maySeeTargets(this.deps.permissions()) ? period : throwCoded('TARGETS_PERMISSION_DENIED');
  }

  private memoryOf(period: OfflinePeriod): Memory {
    const memory = this.memories.get(period) ?? {};
    this.memories.set(period, memory);
    return memory;
  }
}

function inVault<Result>(
  period: OfflinePeriod,
  access: VaultAccess,
  work: (vault: VaultTransaction, unlock: UnlockRecord) => Promise<Result>,
): Promise<Result> {
  return period.transaction(access, async (vault, unlock) => {
    if (!maySeeTargets(unlock.permissions)) throwCoded('TARGETS_GRANT_DENIED');
    return work(vault, unlock);
  });
}
