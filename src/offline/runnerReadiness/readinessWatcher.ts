/** Checks again whether the open execution can be filled without a connection, whenever that may have changed. */
import type { NativeScope } from '../../native/tovalinOffline';
import { OFFLINE_OUTBOX_SETTLED_EVENT } from '../localChanges';
import { isOwnRecord } from '../vault/transactions/offlineScope';
import { leavesFormOpen, type OfflineAvailability, offlineUnavailableReason } from './unavailableReason';

/** Milliseconds until a failed check is repeated. */
const MOMENT = 3000;

interface Presentation<Operation> {
  operations: Operation[];
  /** Why the execution can't be filled; null if it can. */
  readinessError?: unknown;
}

interface Watched<Operation> {
  target: EventTarget;
  identity: NativeScope;
  read(): Promise<Presentation<Operation>>;
  operations(operations: Operation[]): void;
  availability(availability: OfflineAvailability): void;
}

/** Returns a function that ends the watch. The first state is not reported, as the runner loads it itself. */
export function watchRunnerOfflineReadiness<Operation>(watched: Watched<Operation>): () => void {
  const { target, identity, read } = watched;
  const watch = new AbortController();
  /** Incremented by each event: the result of a check that began earlier is stale. */
  let occasion = 0;
  let isLooking = false;

  async function look(): Promise<void> {
    isLooking = true;
    // repeats a failed check once: a permission may be withdrawn and granted again at once, and a locked field would
    // interrupt the worker
    let isDoubtful = true;
    for (let seen = -1; seen !== occasion && !watch.signal.aborted; ) {
      seen = occasion;
      watched.availability({ state: 'preparing' });
      const [outcome] = await Promise.allSettled([read()]);
      if (seen !== occasion || watch.signal.aborted) continue;
      if (outcome.status === 'fulfilled') watched.operations(outcome.value.operations);
      const error = outcome.status === 'fulfilled' ? outcome.value.readinessError : outcome.reason;
      const isReady = error == null || leavesFormOpen(error);
      if (isReady || !isDoubtful) {
        watched.availability(isReady ? { state: 'ready' } : offlineUnavailableReason(error));
        continue;
      }
      isDoubtful = false;
      await new Promise((resolve) => setTimeout(resolve, MOMENT));
      seen = -1;
    }
    isLooking = false;
  }

  function trigger(): void {
    occasion += 1;
    if (!isLooking) queueMicrotask(() => !isLooking && void look());
  }

  const listen = (name: string, concerns: (detail: unknown) => boolean) =>
    target.addEventListener(
      name,
      (event) => {
        if (concerns((event as CustomEvent).detail)) trigger();
      },
      { signal: watch.signal },
    );

  listen(OFFLINE_OUTBOX_SETTLED_EVENT, (detail) => isOwnRecord(detail, identity));
  listen(
    'tovalin-offline-authorization',
    (detail) => isOwnRecord(detail, identity) && detail.state === 'revalidation-required',
  );
  listen('offline', () => true);
  return () => watch.abort();
}
