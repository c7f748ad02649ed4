/**
 * Locks for work that only one tab of a browser may do at a time. Uses the Web Locks API, or a lease in local storage
 * where browsers don't offer it, as on pages without HTTPS.
 */
import { randomUuid } from '../text/data/identifiers';
import { KeyedQueue } from './keyedQueue';

/** Waits until no other tab or caller holds the lock `name`, then runs `work`. */
export function runExclusiveByName<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  // if a browser blocks storage, it also blocks Web Locks; its tabs then share no data, so a lock within this tab is
  // enough
  if (!isStorageAllowed()) return tab.runAfterPreviousTasks(name, work);
  if (navigator.locks) return navigator.locks.request(name, work);
  return tab.runAfterPreviousTasks(name, () =>
    new LeaseLock(localStorage, `tovalin-auth-lock:${encodeURIComponent(name)}`).runWithLease(work),
  );
}

/**
 * Like `runExclusiveByName`, but skips `work` if the lock is held. Without Web Locks, it only skips if this tab holds
 * the lock, and waits for other tabs.
 */
export async function runUnlessLocked<Result>(
  name: string,
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  if (isStorageAllowed() && navigator.locks) {
    return navigator.locks.request(name, { ifAvailable: true }, async (lock) => (lock ? work() : undefined));
  }
  return tab.hasUnfinishedTask(name) ? undefined : runExclusiveByName(name, work);
}

function isStorageAllowed(): boolean {
  try {
    return Boolean(localStorage);
  } catch {
    return false;
  }
}

/** Queue for the calls within this tab, as leases don't keep their order. */
const tab = new KeyedQueue();

const LEASE_DURATION = 30_000;
const RENEWAL_INTERVAL = 10_000;
/**
 * Milliseconds between writing a lease and checking it: if two tabs write at the same moment, the last one gets the
 * lock.
 */
const SETTLING_TIME = 25;

interface Lease {
  owner: string;
  expiresAt: number;
}

/** Lock in local storage that expires if the tab that holds it is closed. */
export class LeaseLock {
  private readonly owner = randomUuid();

  constructor(
    private readonly storage: Storage,
    private readonly key: string,
  ) {}

  async runWithLease<Result>(work: () => Promise<Result>): Promise<Result> {
    for (;;) {
      const lease = this.readLease();
      if (!lease || lease.expiresAt <= Date.now()) {
        // if the storage is full, the work is done without a lock
        if (!this.writeLease()) return work();
        await new Promise((resolve) => setTimeout(resolve, SETTLING_TIME));
        if (this.holdsLease()) return this.runAndRenewLease(work);
      }
      await this.waitForLeaseRelease();
    }
  }

  private async runAndRenewLease<Result>(work: () => Promise<Result>): Promise<Result> {
    const renewal = setInterval(() => this.holdsLease() && this.writeLease(), RENEWAL_INTERVAL);
    try {
      return await work();
    } finally {
      clearInterval(renewal);
      if (this.holdsLease()) this.storage.removeItem(this.key);
    }
  }

  private readLease(): Lease | null {
    try {
      const lease = JSON.parse(this.storage.getItem(this.key) ?? 'null');
      return typeof lease?.owner === 'string' && typeof lease.expiresAt === 'number' ? lease : null;
    } catch {
      return null;
    }
  }

  private holdsLease(): boolean {
    return this.readLease()?.owner === this.owner;
  }

  private writeLease(): boolean {
    const lease: Lease = { owner: this.owner, expiresAt: Date.now() + LEASE_DURATION };
    try {
      this.storage.setItem(this.key, JSON.stringify(lease));
      return true;
    } catch {
      return false;
    }
  }

  /**
   * Waits for the `storage` event of a released lease. The timeout is for tabs that were closed without releasing
   * theirs.
   */
  private waitForLeaseRelease(): Promise<void> {
    const remaining = (this.readLease()?.expiresAt ?? 0) - Date.now();
    return new Promise((resolve) => {
      const finish = () => {
        clearTimeout(timer);
        window.removeEventListener('storage', onStorage);
        resolve();
      };
      const onStorage = ({ key }: StorageEvent) => {
        if (key === null || key === this.key) finish();
      };
      const timer = setTimeout(finish, Math.min(500, Math.max(50, remaining)));
      window.addEventListener('storage', onStorage);
    });
  }
}
