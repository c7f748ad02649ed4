import { localFirstRunnerCoordinator } from '../offlineStores';
import type { Reconciliation } from './reconciliation/reconciliation';

let reconciliation: Promise<Reconciliation> | undefined;

/** Lazy loading: the code that resolves conflicts is loaded when the worker opens the dialog for it. */
export function loadReconciliationService(): Promise<Reconciliation> {
  reconciliation ??= import('./wiring').then(({ createReconciliationService }) =>
    createReconciliationService(localFirstRunnerCoordinator.work),
  );
  return reconciliation;
}
