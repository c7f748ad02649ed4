import { useEffect } from 'react';
import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { serverScopedKey } from '../../../boot/selectedServer';
import { safeInternalPath } from '../../core/routes/addresses/internalPaths';

/**
 * Returns to the list from which the queue was opened. `sessionStorage` keeps the list's URL while the worker looks at
 * an execution.
 */
export function useReturnFromSendQueue(): () => void {
  const navigate = useNavigate();
  const { state } = useLocation();
  const [parameters] = useSearchParams();
  const key = serverScopedKey('tovalin-send-queue-return');
  const named = state?.returnTo || parameters.get('returnTo') || sessionStorage.getItem(key);
  const path = safeInternalPath(named, '/minha-rotina');
  useEffect(() => sessionStorage.setItem(key, path), [key, path]);
  return () => navigate(path, { replace: true });
}
