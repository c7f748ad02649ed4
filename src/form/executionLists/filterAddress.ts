/** The filters as part of the page's address, so that a list survives a reload and the way back to it. */
import { isIsoDate } from '../../text/time/dates';
import { type ExecutionListFilters, LIST_STATUSES } from './executionFilters';

export function readExecutionListFilters(query: URLSearchParams): ExecutionListFilters {
  const day = (key: string) => {
    const text = query.get(key) ?? '';
    return isIsoDate(text) ? text : '';
  };
  const distinct = (key: string) => [...new Set(query.getAll(key))].filter(Boolean);
  return {
    executionNumber: query.get('numeroExecucao') ?? '',
    scheduledFrom: day('programadaDe'),
    scheduledTo: day('programadaAte'),
    targetIds: distinct('alvoId'),
    formIds: distinct('formularioId'),
    designatedIds: distinct('designadoId'),
    statuses: distinct('status').flatMap((text) => LIST_STATUSES.find((status) => status === text) ?? []),
  };
}

/** What else the address says stays as it is. */
export function writeExecutionListFilters(
  current: URLSearchParams,
  filters: ExecutionListFilters,
): URLSearchParams {
  const query = new URLSearchParams(current);
  const replace = (key: string, values: string[]) => {
    query.delete(key);
    for (const value of new Set(values)) if (value) query.append(key, value);
  };
  replace('numeroExecucao', [filters.executionNumber.trim()]);
  replace('programadaDe', [filters.scheduledFrom]);
  replace('programadaAte', [filters.scheduledTo]);
  replace('status', filters.statuses);
  replace('designadoId', filters.designatedIds);
  replace('alvoId', filters.targetIds);
  replace('formularioId', filters.formIds);
  return query;
}
