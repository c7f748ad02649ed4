import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { GridSort } from '../../core/grid/lists/gridList';
import { writeListAddress } from './filters/listAddress';
import type { ExecutionFiltering } from './filters/useExecutionFilters';

/** Keeps the page's address in step with the list, without adding to the way back. Answers the list as it stands there. */
export function useListAddress(filters: ExecutionFiltering, sort: GridSort, day: string | null): string {
  const { definitions, values, words, isSettled } = filters;
  const navigate = useNavigate();
  const { search } = useLocation();
  const { textSearch, canonical } = words;
  const written = writeListAddress({ definitions, values, text: textSearch, number: canonical, sort, day });
  const query = written.toString();

  useEffect(() => {
    // while somebody types, the address can wait
    if (isSettled && search !== (query && `?${query}`)) navigate({ search: query }, { replace: true });
  }, [isSettled, search, query, navigate]);

  return query;
}
