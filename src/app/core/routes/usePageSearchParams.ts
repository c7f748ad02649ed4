import { useLocation, useSearchParams } from 'react-router';

/**
 * Like `useSearchParams`, but replaces the history entry, and changes nothing after the user has opened another screen.
 * While that is lazy-loaded, this one is still mounted, and would replace the parameters of the new address.
 */
export function usePageSearchParams() {
  const { pathname } = useLocation();
  const [query, setQuery] = useSearchParams();
  const replaceQuery = (next: Parameters<typeof setQuery>[0], options?: { flushSync: boolean }) => {
    if (window.location.pathname === pathname) setQuery(next, { ...options, replace: true });
  };
  return [query, replaceQuery] as const;
}
