/** What the address of the worker's list asks for, held against what the person may see. */
import type { RoutineScopes } from '../records/executionRecords';
import type { ExecutionSort } from './executionOrder';

export type RoutineTab = 'execucoes' | 'revisoes';
export type RoutineView = 'lista' | 'mapa';
export type RoutineScope = RoutineScopes['allowed'][number];

/** The wish counts only where it is allowed; a person who may see neither gets the executions' empty list. */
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
