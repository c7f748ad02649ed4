/** Looks again whether the open execution can be filled without a connection, whenever that may have changed. */
import type { NativeScope } from '../../native/tovalinOffline';
import { OFFLINE_OUTBOX_SETTLED_EVENT } from '../localChanges';
import { isOwnRecord } from '../vault/transactions/offlineScope';
import { leavesFormOpen, type OfflineAvailability, offlineUnavailableReason } from './unavailableReason';

/** In milliseconds. */
const MOMENT = 3000;

interface Presentation<Operation> {
  operations: Operation[];
  /** Why it can't be filled; null when it can. */
  readinessError?: unknown;
}

interface Watched<Operation> {
  target: EventTarget;
  identity: NativeScope;
  read(): Promise<Presentation<Operation>>;
  operations(operations: Operation[]): void;
  availability(availability: OfflineAvailability): void;
}

/** Returns the function that ends the watch. The runner loads the first state itself. */
export function watchRunnerOfflineReadiness<Operation>(watched: Watched<Operation>): () => void {
  const { target, identity, read } = watched;
  const watch = new AbortController();
  /** Moves with each occasion to look: a result from before it counts no more. */
  let occasion = 0;
  let isLooking = false;

  async function look(): Promise<void> {
    isLooking = true;
    // a permission may be withdrawn and granted anew within a moment: nobody who types loses the field for that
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
