/** What the address of the worker's list asks for, held against what the person may see. */
import type { ExecutionSort } from './executionOrder';

export type RoutineTab = 'execucoes' | 'revisoes';
export type RoutineView = 'lista' | 'mapa';
export type RoutineScope = 'PROPRIAS' | 'EQUIPE';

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

/** `answer` is what the server says about the person's team. */
export function routineScopeOptions(
  answer: { hasSubordinates?: boolean; allowed?: string[] } | null | undefined,
): RoutineScope[] {
  return answer?.hasSubordinates && answer.allowed?.includes('EQUIPE')
    ? ['PROPRIAS', 'EQUIPE']
    : ['PROPRIAS'];
}

export function effectiveRoutineScope(
  requested: string | null | undefined,
  allowed: RoutineScope[] = [],
): RoutineScope {
  return requested === 'EQUIPE' && allowed.includes('EQUIPE') ? 'EQUIPE' : 'PROPRIAS';
}
