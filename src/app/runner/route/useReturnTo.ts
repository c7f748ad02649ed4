import { useEffect } from 'react';
import { useLocation, useSearchParams } from 'react-router';
import { serverScopedKey } from '../../../boot/selectedServer';
import { safeExecutionReturnTo } from '../leaving/returnPaths';

/** Where this visit came from. It outlives a reload that has lost the address's own word of it. */
export function useReturnTo(executionId: string): string {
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
