import { useCallback } from 'react';
import { useExecutionSearch } from '../../../core/executions/useExecutionSearch';
import { buildFilterRequestParams } from '../../../core/grid/filters/filterDefinitions';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { useLastSettledValue } from '../../../core/grid/filters/useLastSettledValue';
import type { ListAddress } from './listAddress';
import type { ExecutionFilters, ExecutionFilterValues } from './plannerFilters';

/** The filters of the list, and what the server is asked: nothing new while somebody types or has mistyped. */
export function useExecutionFilters(definitions: ExecutionFilters, start: ListAddress) {
  const filters = useGridFilters(definitions, start);
  const { values, change: changeFilters } = filters;
  const search = useExecutionSearch(filters);
  const { words, isTyping, searchNow } = search;

  const change = useCallback(
    (changed: Partial<ExecutionFilterValues>) => {
      // among one's own there is nobody else to choose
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
    /** Null until there has been something to ask. */
    asked: useLastSettledValue(wanted, isSettled),
  };
}

export type ExecutionFiltering = ReturnType<typeof useExecutionFilters>;
