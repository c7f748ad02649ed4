import { localFirstRunnerCoordinator } from '../offlineStores';
import type { Reconciliation } from './reconciliation/reconciliation';

let reconciliation: Promise<Reconciliation> | undefined;

/** Lazy loading for the dialog in which the worker resolves a conflict. */
export function loadReconciliation(): Promise<Reconciliation> {
  reconciliation ??= import('./wiring').then(({ createReconciliation }) =>
    createReconciliation(localFirstRunnerCoordinator.work),
  );
  return reconciliation;
}
