import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** The whole frame hears of a new address. By then the new rows are there. */
const ROWS_FIRST = 100;

/** Keeps the page's address in step with its list, without adding to the way back. While somebody types, it can wait. */
export function useWrittenAddress(query: string, isSettled: boolean): void {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  useEffect(() => {
    if (!isSettled || search === (query && `?${query}`)) return;
    const timer = setTimeout(() => {
      // the list stays in view until the next screen has its files, but nobody may be called back to it
      if (window.location.pathname === pathname) navigate({ search: query }, { replace: true });
    }, ROWS_FIRST);
    return () => clearTimeout(timer);
  }, [isSettled, pathname, search, query, navigate]);
}
