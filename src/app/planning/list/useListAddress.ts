import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { GridSort } from '../../core/grid/lists/gridList';
import { writeListAddress } from './filters/listAddress';
import type { ExecutionFiltering } from './filters/useExecutionFilters';

/** The whole frame hears of a new address. By then the new rows are there. */
const ROWS_FIRST = 100;

/** Keeps the page's address in step with the list, without adding to the way back. Answers the list as it stands there. */
export function useListAddress(filters: ExecutionFiltering, sort: GridSort, day: string | null): string {
  const { definitions, values, words, isSettled } = filters;
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const { textSearch, canonical } = words;
  const written = writeListAddress({ definitions, values, text: textSearch, number: canonical, sort, day });
  const query = written.toString();

  useEffect(() => {
    // while somebody types, the address can wait
    if (!isSettled || search === (query && `?${query}`)) return;
    const timer = setTimeout(() => {
      // the list stays in view until the next screen has its files, but nobody may be called back to it
      if (window.location.pathname === pathname) navigate({ search: query }, { replace: true });
    }, ROWS_FIRST);
    return () => clearTimeout(timer);
  }, [isSettled, pathname, search, query, navigate]);

  return query;
}
