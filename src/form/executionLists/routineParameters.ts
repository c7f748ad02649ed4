/** Reads tab, view, order and scope from the URL of the worker's list, limited to what the user may see. */
import type { RoutineScopes } from '../records/executionRecords';
import type { ExecutionSort } from './executionOrder';

export type RoutineTab = 'execucoes' | 'revisoes';
export type RoutineView = 'lista' | 'mapa';
export type RoutineScope = RoutineScopes['allowed'][number];

/** Returns the requested tab if the user may see it. Users who may see neither get the empty list of executions. */
export function resolveRoutineTab(
  requested: string | null | undefined,
  maySeeExecutions: boolean,
  maySeeReviews: boolean,
): RoutineTab {
  const wantsReviews = requested?.trim().toLowerCase() === 'revisoes';
  return maySeeReviews && (wantsReviews || !maySeeExecutions) ? 'revisoes' : 'execucoes';
}

export function resolveRoutineView(requested: string | null | undefined): RoutineView {
  return requested?.trim().toLocaleLowerCase('pt-BR') === 'mapa' ? 'mapa' : 'lista';
}

export function resolveRoutineSort(requested: string | null | undefined): ExecutionSort {
  return requested === 'PRAZO_DESC' || requested === 'CODIGO' || requested === 'ALVO'
    ? requested
    : 'PRAZO_ASC';
}

export function effectiveRoutineScope(
  requested: string | null | undefined,
  allowed: RoutineScope[] = [],
): RoutineScope {
  return requested === 'EQUIPE' && allowed.includes('EQUIPE') ? 'EQUIPE' : 'PROPRIAS';
}
