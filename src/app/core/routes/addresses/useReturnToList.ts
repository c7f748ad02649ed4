import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { safeInternalPath } from './internalPaths';

/** Returns a function that goes back to the list with its former filters, or without any if the user came by a link. */
export function useReturnToList(list: string) {
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const returnTo = useLocation().state?.returnTo ?? query.get('returnTo');
  return () => navigate(safeInternalPath(returnTo, list));
}
