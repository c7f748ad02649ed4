import { localFirstRunnerCoordinator } from '../offlineStores';
import type { Reconciliation } from './reconciliation/reconciliation';

let reconciliation: Promise<Reconciliation> | undefined;

/** For the dialog in which somebody decides a conflict. It is loaded with the first of them. */
export function conflictResolution(): Promise<Reconciliation> {
  reconciliation ??= import('./wiring').then(({ createReconciliation }) =>
    createReconciliation(localFirstRunnerCoordinator.work),
  );
  return reconciliation;
}
