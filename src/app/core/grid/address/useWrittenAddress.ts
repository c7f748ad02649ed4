import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** Milliseconds before the URL is updated. That re-renders the whole page, so the new rows are drawn first. */
const ROWS_FIRST = 100;

interface AddressSteps {
  /** Each new value adds an entry to the browser's history; other changes replace the URL. */
  step: string;
  /** Called if the URL was changed by the back button or by a link to this list. */
  follow: (address: URLSearchParams) => void;
}

/**
 * Keeps the page's URL in sync with the list's filters, but not while the user types (`isSettled` is false). Adds
 * history entries only with `steps`.
 */
export function useWrittenAddress(query: string, isSettled: boolean, steps?: AddressSteps): void {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const step = steps?.step;
  const written = useRef({ search, step });
  const follow = useEffectEvent((address: string) => steps?.follow(new URLSearchParams(address)));

  useEffect(() => {
    const wanted = query && `?${query}`;
    // the router's URL may be outdated; `window.location` is always current
    const isElsewhere = search !== written.current.search && window.location.search === search;
    if (isElsewhere && step !== undefined) {
      written.current.search = search;
      follow(search);
      return;
    }
    if (search === wanted) written.current.step = step;
    if (!isSettled || search === wanted) return;
    const timer = setTimeout(() => {
      // while the next screen is lazy-loaded, this list is still mounted: an update would navigate back to it
      if (window.location.pathname !== pathname) return;
      navigate({ search: query }, { replace: step === written.current.step });
      written.current = { search: wanted, step };
    }, ROWS_FIRST);
    return () => clearTimeout(timer);
  }, [isSettled, pathname, search, query, step, navigate]);
}
