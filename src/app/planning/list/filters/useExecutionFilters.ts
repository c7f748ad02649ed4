import { useCallback } from 'react';
import { useExecutionSearch } from '../../../core/executions/useExecutionSearch';
import { buildFilterRequestParams } from '../../../core/grid/filters/filterDefinitions';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { useLastValidValue } from '../../../core/grid/filters/useLastValidValue';
import type { ExecutionFilters, ExecutionFilterValues } from './executionFilters';
import type { ListAddress } from './listAddress';

/** Filters of the list and the resulting request, which doesn't change while the user types or a value is invalid. */
export function useExecutionFilters(definitions: ExecutionFilters, start: ListAddress) {
  const filters = useGridFilters(definitions, start);
  const { values, change: changeFilters } = filters;
  const search = useExecutionSearch(filters);
  const { words, isTyping, searchNow } = search;

  const change = useCallback(
    (changed: Partial<ExecutionFilterValues>) => {
      // in the scope of the user's own executions, there is nobody else to filter by
      changeFilters(changed.escopo === 'PROPRIAS' ? { ...changed, designado: '' } : changed);
    },
    [changeFilters],
  );

  const mistakes = [words.advancedError, ...filters.mistakes].filter(Boolean);
  const isSettled = search.isSettled && filters.mistakes.length === 0;
  const wanted = { projecao: 'GRID', ...search.params, ...buildFilterRequestParams(definitions, values) };
  return {
    ...filters,
    executionSearch: search,
    words,
    change,
    searchNow,
    reset() {
      filters.reset();
      search.clear();
    },
    mistakes,
    isTyping,
    isSettled,
    /** Parameters of the request; null until the filters have been valid once. */
    requestParams: useLastValidValue(wanted, isSettled),
  };
}

export type ExecutionFiltering = ReturnType<typeof useExecutionFilters>;
