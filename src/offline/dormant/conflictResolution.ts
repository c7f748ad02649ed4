import { localFirstRunnerCoordinator } from '../offlineStores';
import type { Reconciliation } from './reconciliation/reconciliation';
import { createReconciliation } from './wiring';

let reconciliation: Reconciliation | undefined;

/** For the dialog in which somebody decides a conflict. */
export function conflictResolution(): Reconciliation {
  reconciliation ??= createReconciliation(localFirstRunnerCoordinator.work);
  return reconciliation;
}
