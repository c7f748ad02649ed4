import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** The whole frame hears of a new address. By then the new rows are there. */
const ROWS_FIRST = 100;

interface AddressSteps {
  /** Each change of it becomes a step of the way back. */
  step: string;
  /** Takes over an address to which somebody has gone back, or that a link to this very list has. */
  follow: (address: URLSearchParams) => void;
}

/**
 * Keeps the page's address in step with its list, without adding to the way back unless `steps` says so. While somebody
 * types, it can wait.
 */
export function useWrittenAddress(query: string, isSettled: boolean, steps?: AddressSteps): void {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const step = steps?.step;
  const written = useRef({ search, step });
  const follow = useEffectEvent((address: string) => steps?.follow(new URLSearchParams(address)));

  useEffect(() => {
    const wanted = query && `?${query}`;
    // what was written a moment ago may still be on its way to this page, but the browser has it
    const isElsewhere = search !== written.current.search && window.location.search === search;
    if (isElsewhere && step !== undefined) {
      written.current.search = search;
      follow(search);
      return;
    }
    if (search === wanted) written.current.step = step;
    if (!isSettled || search === wanted) return;
    const timer = setTimeout(() => {
      // the list stays in view until the next screen has its files, but nobody may be called back to it
      if (window.location.pathname !== pathname) return;
      navigate({ search: query }, { replace: step === written.current.step });
      written.current = { search: wanted, step };
    }, ROWS_FIRST);
    return () => clearTimeout(timer);
  }, [isSettled, pathname, search, query, step, navigate]);
}
