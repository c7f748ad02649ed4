/**
 * The stores of local work, for everybody who reads or changes it. Only a phone has them: a browser never loads them.
 * There nobody has an `OfflineIdentity`, without which no store can be asked anything.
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

/** On a phone, before anything is drawn. */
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
