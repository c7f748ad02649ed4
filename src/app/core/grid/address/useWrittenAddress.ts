import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** In milliseconds. A new address draws the whole page anew, menu and all: the new rows come first. */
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
    // the router may still tell the address from before the last change; the browser's own is always the present one
    const isElsewhere = search !== written.current.search && window.location.search === search;
    if (isElsewhere && step !== undefined) {
      written.current.search = search;
      follow(search);
      return;
    }
    if (search === wanted) written.current.step = step;
    if (!isSettled || search === wanted) return;
    const timer = setTimeout(() => {
      // the list is still shown while the files of the next screen load: its address would lead people back here
      if (window.location.pathname !== pathname) return;
      navigate({ search: query }, { replace: step === written.current.step });
      written.current = { search: wanted, step };
    }, ROWS_FIRST);
    return () => clearTimeout(timer);
  }, [isSettled, pathname, search, query, step, navigate]);
}
