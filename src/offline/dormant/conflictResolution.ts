import { localFirstRunnerCoordinator } from '../offlineStores';
import type { Reconciliation } from './reconciliation/reconciliation';

let reconciliation: Promise<Reconciliation> | undefined;

/** Loads the code that resolves conflicts only when the worker opens the dialog for it. */
export function loadReconciliationService(): Promise<Reconciliation> {
  reconciliation ??= import('./wiring').then(({ createReconciliationService }) =>
    createReconciliationService(localFirstRunnerCoordinator.work),
  );
  return reconciliation;
}
