/**
 * Work that only one tab of a browser may do at a time. Browsers offer named locks for it, but only to pages
 * that came over a secure connection; elsewhere a lease in local storage stands in.
 */
import { randomUuid } from '../text/data/identifiers';
import { KeyedQueue } from './keyedQueue';

/** Runs `work` alone among all tabs that use the same name, in the order of the calls. */
export function runExclusiveByName<Result>(name: string, work: () => Promise<Result>): Promise<Result> {
  // a browser that forbids storage refuses its locks, too; there tabs share nothing that could be spoiled
  if (!isStorageAllowed()) return tab.run(name, work);
  if (navigator.locks) return navigator.locks.request(name, work);
  return tab.run(name, () =>
    new LeaseLock(localStorage, `tovalin-auth-lock:${encodeURIComponent(name)}`).run(work),
  );
}

/** The same, but does nothing while others hold the name. Only where a lease stands in does it wait for other tabs. */
export async function runIfFreeByName<Result>(
  name: string,
  work: () => Promise<Result>,
): Promise<Result | undefined> {
  if (isStorageAllowed() && navigator.locks) {
    return navigator.locks.request(name, { ifAvailable: true }, async (lock) => (lock ? work() : undefined));
  }
  return tab.isBusy(name) ? undefined : runExclusiveByName(name, work);
}

function isStorageAllowed(): boolean {
  try {
    return Boolean(localStorage);
  } catch {
    return false;
  }
}

/** The same within this tab, where a lease could not tell two callers apart. */
const tab = new KeyedQueue();

const LEASE_DURATION = 30_000;
const RENEWAL_INTERVAL = 10_000;
/** Two tabs may write at the same moment; after this pause both read which of them was last. */
const SETTLING_TIME = 25;

interface Lease {
  owner: string;
  expiresAt: number;
}

/** A lock that ends by itself when the tab that holds it is gone. */
export class LeaseLock {
  private readonly owner = randomUuid();

  constructor(
    private readonly storage: Storage,
    private readonly key: string,
  ) {}

  async run<Result>(work: () => Promise<Result>): Promise<Result> {
    for (;;) {
      const lease = this.read();
      if (!lease || lease.expiresAt <= Date.now()) {
        // a full storage must not keep the work from being done at all
        if (!this.write()) return work();
        await new Promise((resolve) => setTimeout(resolve, SETTLING_TIME));
        if (this.isOurs()) return this.hold(work);
      }
      await this.untilChanged();
    }
  }

  private async hold<Result>(work: () => Promise<Result>): Promise<Result> {
    const renewal = setInterval(() => this.isOurs() && this.write(), RENEWAL_INTERVAL);
    try {
      return await work();
    } finally {
      clearInterval(renewal);
      if (this.isOurs()) this.storage.removeItem(this.key);
    }
  }

  private read(): Lease | null {
    try {
      const lease = JSON.parse(this.storage.getItem(this.key) ?? 'null');
      return typeof lease?.owner === 'string' && typeof lease.expiresAt === 'number' ? lease : null;
    } catch {
      return null;
    }
  }

  private isOurs(): boolean {
    return this.read()?.owner === this.owner;
  }

  private write(): boolean {
    const lease: Lease = { owner: this.owner, expiresAt: Date.now() + LEASE_DURATION };
    try {
      this.storage.setItem(this.key, JSON.stringify(lease));
      return true;
    } catch {
      return false;
    }
  }

  /** Other tabs announce a release; the time limit is for those that were closed before they could. */
  private untilChanged(): Promise<void> {
    const remaining = (this.read()?.expiresAt ?? 0) - Date.now();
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
