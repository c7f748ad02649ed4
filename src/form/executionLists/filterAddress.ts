/** Keeps list filters in the page's URL, so that they survive a reload and returning to the list. */
import { isIsoDate } from '../../text/time/dates';
import { type ExecutionListFilters, LIST_STATUSES } from './executionFilters';

/**
 * Anyone can edit a URL, so days that aren't ISO dates and unknown statuses are dropped. Ids and
 * the number are taken as they are.
 */
export function readExecutionListFilters(query: URLSearchParams): ExecutionListFilters {
  const day = (key: string) => {
    const text = query.get(key) ?? '';
    return isIsoDate(text) ? text : '';
  };
  // Repeated parameters form a list: `alvoId=a&alvoId=&alvoId=a` gives ['a'].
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

/** Other parameters of the URL are kept. */
export function writeExecutionListFilters(
  current: URLSearchParams,
  filters: ExecutionListFilters,
): URLSearchParams {
  // Works on a copy, so `current` stays as it was and can still be compared with the result.
  const query = new URLSearchParams(current);
  // Deletes the old values first, as `append` would add to them. An empty filter thus leaves no
  // parameter at all, which `readExecutionListFilters` reads back as empty.
  const replace = (key: string, values: string[]) => {
    query.delete(key);
    for (const value of new Set(values)) if (value) query.append(key, value);
  };
  // A number of only spaces becomes empty here and removes the parameter.
  replace('numeroExecucao', [filters.executionNumber.trim()]);
  replace('programadaDe', [filters.scheduledFrom]);
  replace('programadaAte', [filters.scheduledTo]);
  replace('status', filters.statuses);
  replace('designadoId', filters.designatedIds);
  replace('alvoId', filters.targetIds);
  replace('formularioId', filters.formIds);
  return query;
}
