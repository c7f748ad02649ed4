import { useEffect, useEffectEvent, useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';

/** Milliseconds before the URL is updated: this re-renders the whole page, and the new rows should be drawn first. */
const URL_UPDATE_DELAY = 100;

interface BrowserHistoryOptions {
  /** A change of this value adds an entry to the browser's history; other changes replace the current entry. */
  entryKey: string;
  /** Called if the URL was changed by the back button or by a link to this list. */
  onUrlChange: (address: URLSearchParams) => void;
}

/**
 * Keeps the page's URL in sync with the list's filters. Waits while the user types (`isSettled` is false). Without
 * `steps`, no history entries are added.
 */
export function useSyncQueryToUrl(query: string, isSettled: boolean, steps?: BrowserHistoryOptions): void {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const entryKey = steps?.entryKey;
  const written = useRef({ search, entryKey });
  const onUrlChange = useEffectEvent((address: string) => steps?.onUrlChange(new URLSearchParams(address)));

  useEffect(() => {
    const wanted = query && `?${query}`;
    // the router's URL may be outdated; `window.location` is always current
    const isElsewhere = search !== written.current.search && window.location.search === search;
    if (isElsewhere && entryKey !== undefined) {
      written.current.search = search;
      onUrlChange(search);
      return;
    }
    if (search === wanted) written.current.entryKey = entryKey;
    if (!isSettled || search === wanted) return;
    const timer = setTimeout(() => {
      // while the next screen is lazy-loaded, this list is still mounted: an update would navigate back to it
      if (window.location.pathname !== pathname) return;
      navigate({ search: query }, { replace: entryKey === written.current.entryKey });
      written.current = { search: wanted, entryKey };
    }, URL_UPDATE_DELAY);
    return () => clearTimeout(timer);
  }, [isSettled, pathname, search, query, entryKey, navigate]);
}
