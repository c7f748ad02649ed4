/** Checks again whether the open execution can be filled without a connection, whenever that may have changed. */
import type { NativeScope } from '../../native/tovalinOffline';
import { OFFLINE_OUTBOX_SETTLED_EVENT } from '../localChanges';
import { isRecordOwnedBy } from '../vault/transactions/offlineScope';
import {
  canFillOpenFormDespiteError,
  type OfflineAvailability,
  offlineUnavailableReason,
} from './unavailableReason';

/** Milliseconds until a failed check is repeated. */
const RECHECK_DELAY = 3000;

interface ReadinessCheck<Operation> {
  operations: Operation[];
  /** Why the execution can't be filled; null if it can. */
  readinessError?: unknown;
}

interface WatchedExecution<Operation> {
  target: EventTarget;
  identity: NativeScope;
  read(): Promise<ReadinessCheck<Operation>>;
  operations(operations: Operation[]): void;
  availability(availability: OfflineAvailability): void;
}

/** Returns a function that ends the watch. The first state is not reported, as the runner loads it itself. */
export function watchRunnerOfflineReadiness<Operation>(watched: WatchedExecution<Operation>): () => void {
  const { target, identity, read } = watched;
  const watch = new AbortController();
  /** Incremented by each event: the result of a check that began earlier is stale. */
  let eventCount = 0;
  let isChecking = false;

  async function checkReadiness(): Promise<void> {
    isChecking = true;
    // repeats a failed check once before it locks the form, as a permission may be missing only for a moment
    let mayRecheck = true;
    for (let checkedEvent = -1; checkedEvent !== eventCount && !watch.signal.aborted; ) {
      checkedEvent = eventCount;
      watched.availability({ state: 'preparing' });
      const [outcome] = await Promise.allSettled([read()]);
      if (checkedEvent !== eventCount || watch.signal.aborted) continue;
      if (outcome.status === 'fulfilled') watched.operations(outcome.value.operations);
      const error = outcome.status === 'fulfilled' ? outcome.value.readinessError : outcome.reason;
      const isReady = error == null || canFillOpenFormDespiteError(error);
      if (isReady || !mayRecheck) {
        watched.availability(isReady ? { state: 'ready' } : offlineUnavailableReason(error));
        continue;
      }
      mayRecheck = false;
      await new Promise((resolve) => setTimeout(resolve, RECHECK_DELAY));
      checkedEvent = -1;
    }
    isChecking = false;
  }

  function onPossibleChange(): void {
    eventCount += 1;
    if (!isChecking) queueMicrotask(() => !isChecking && void checkReadiness());
  }

  const listen = (name: string, isRelevant: (detail: unknown) => boolean) =>
    target.addEventListener(
      name,
      (event) => {
        if (isRelevant((event as CustomEvent).detail)) onPossibleChange();
      },
      { signal: watch.signal },
    );

  listen(OFFLINE_OUTBOX_SETTLED_EVENT, (detail) => isRecordOwnedBy(detail, identity));
  listen(
    'tovalin-offline-authorization',
    (detail) => isRecordOwnedBy(detail, identity) && detail.state === 'revalidation-required',
  );
  listen('offline', () => true);
  return () => watch.abort();
}
