/** Actions on an execution in the list, shared by the table and the phone's cards. */
import { executionActionFlags } from '../../../form/access/executionAccess';
import type { ExecutionSummary } from '../../../form/records/executionRecords';
import { isExecutionCancelable, type PlanningRights } from '../planningRights';

export type FillingAction = 'Iniciar' | 'Continuar' | 'Finalizar' | 'Visualizar';

/**
 * The checks run from the most specific to the most general: `canStart` wins over the rest, and a
 * row whose runner can't be opened is only viewed. With `canStart` false, `canOpenRunner` true and
 * `canRespond` false, the result is 'Finalizar'.
 */
export function getStartOrFillAction(
  { status }: ExecutionSummary,
  { filling }: PlanningRights,
): FillingAction {
  const { canStart, canOpenRunner, canRespond } = executionActionFlags(status, filling);
  if (canStart) return 'Iniciar';
  if (!canOpenRunner) return 'Visualizar';
  return canRespond ? 'Continuar' : 'Finalizar';
}

/** The executor can be changed until the execution is finished. */
export function canEditExecution(row: ExecutionSummary, { alters }: PlanningRights): boolean {
  return alters && isExecutionCancelable(row);
}

export interface RowHandlers {
  edit: (row: ExecutionSummary) => void;
  start: (row: ExecutionSummary) => void;
  openRunner: (id: string) => void;
  openResult: (id: string) => void;
}

/**
 * 'Continuar' and 'Finalizar' share the last branch, as both go on in the runner. A fourth label
 * added to `FillingAction` would land there too. Starting needs the whole row, the others only its
 * id.
 */
export function runStartOrFillAction(action: FillingAction, row: ExecutionSummary, handlers: RowHandlers) {
  if (action === 'Iniciar') handlers.start(row);
  else if (action === 'Visualizar') handlers.openResult(row.id);
  else handlers.openRunner(row.id);
}
