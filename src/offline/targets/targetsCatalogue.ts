/**
 * The phone's own copy of every target that the person may see, for times without a connection. It is replaced as a
 * whole, and only by a complete one.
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
  /** Null in a browser, and while nobody is signed in. */
  period(): OfflinePeriod | null;
  /** Of the session. */
  permissions(): readonly string[];
  isOffline(): boolean;
  server: TargetsServer;
}

const REFRESH_INTERVAL = 5 * 60_000;

const maySeeTargets = (permissions: readonly string[]) =>
  ['*', ...TARGET_PERMISSIONS].some((code) => permissions.includes(code));

/** What is remembered of the downloads of one period. */
interface Memory {
  running?: Promise<TargetsCatalogue>;
  refreshedAt?: number;
}

export class TargetsCatalogueCopy {
  private readonly memories = new WeakMap<OfflinePeriod, Memory>();

  constructor(private readonly deps: TargetsDeps) {}

  /** Null while this phone has received none. */
  async read(access: VaultAccess = 'unlock'): Promise<TargetsCatalogue | null> {
    return inVault(this.period(), access, readTargetsCatalogRecords);
  }

  /** Whoever asks while a download is under way gets that one. */
  async sync(): Promise<TargetsCatalogue> {
    const period = this.period();
    const memory = this.memoryOf(period);
    memory.running ??= this.download(period).finally(() => {
      memory.running = undefined;
    });
    return memory.running;
  }

  /** Downloads them now and then, and at once when the phone's copy comes from an older program. */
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
