import { useEffect } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { serverScopedKey } from '../../../boot/selectedServer';
import { safeExecutionReturnTo } from '../leaving/returnPaths';

/** Path of the screen from which the execution was opened. Stored for the tab, as a reload may lose the route state. */
export function useReturnPath(executionId: string): string {
  const { state } = useLocation();
  const [parameters] = useSearchParams();
  const key = serverScopedKey(`tovalin-exec-return-${executionId}`);
  const named = state?.returnTo || parameters.get('returnTo') || sessionStorage.getItem(key);
  const returnTo = safeExecutionReturnTo(named, executionId);
  useEffect(() => {
    if (returnTo) sessionStorage.setItem(key, returnTo);
  }, [key, returnTo]);
  return returnTo;
}
