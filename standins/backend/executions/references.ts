/**
 * References to executions in other records. `pode_acessar` says whether the user who reads them may open the
 * execution.
 */
import type { AutomationOutcome, ExecutionRef } from '../../../src/client/records/automation';
import type { ExecutionRecord } from '../../../src/form/records/executionRecords';
import type { Caller } from '../access';
import type { BackendData } from '../data/backendData';
import { createVisibilityFilter } from './rights';

export const toExecutionRef = ({ id, numero_execucao, formulario_nome }: ExecutionRecord): ExecutionRef => ({
  id,
  numero: numero_execucao,
  formulario_nome,
  pode_acessar: true,
});

/** Create it once per request, as it looks up whose executions the user may see. */
export function createReferenceChecker(data: BackendData, caller: Caller) {
  const isVisible = createVisibilityFilter(data, caller);
  const refer = <Ref extends ExecutionRef | null | undefined>(ref: Ref): Ref => {
    const execution = caller.portal.execucoes.get(ref?.id ?? '');
    return ref && { ...ref, pode_acessar: execution !== undefined && isVisible(execution) };
  };
  const referActions = (actions: AutomationOutcome[] | undefined) =>
    actions?.map((action) => ({ ...action, execucao_relacionada: refer(action.execucao_relacionada) }));
  return { refer, referActions };
}
