/**
 * The stores of local work, for all code that reads or changes it. Only phones load them. Every call needs an
 * `OfflineIdentity`, which doesn't exist in a browser.
 */
import type * as PhoneStores from './phoneStores';

type Stores = typeof PhoneStores;

export let answerOutbox: Stores['answerOutbox'];
export let discardLocalCancelledExecution: Stores['discardLocalCancelledExecution'];
export let localFirstRunnerCoordinator: Stores['localFirstRunnerCoordinator'];
export let mobileWorkPackageCoordinator: Stores['mobileWorkPackageCoordinator'];
export let offlineManualCreationCoordinator: Stores['offlineManualCreationCoordinator'];
export let offlineOutboxCoordinator: Stores['offlineOutboxCoordinator'];
export let offlineStarts: Stores['offlineStarts'];
export let reconcileServerCancelledExecution: Stores['reconcileServerCancelledExecution'];
export let routineOfflineCoordinator: Stores['routineOfflineCoordinator'];

/** Call on a phone, before the first screen is rendered. */
export async function loadOfflineStores(): Promise<void> {
  ({
    answerOutbox,
    discardLocalCancelledExecution,
    localFirstRunnerCoordinator,
    mobileWorkPackageCoordinator,
    offlineManualCreationCoordinator,
    offlineOutboxCoordinator,
    offlineStarts,
    reconcileServerCancelledExecution,
    routineOfflineCoordinator,
  } = await import('./phoneStores'));
}
