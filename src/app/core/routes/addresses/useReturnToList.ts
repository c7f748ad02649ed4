import { useLocation, useNavigate, useSearchParams } from 'react-router';
import { safeInternalPath } from './internalPaths';

/** To the list as it was left, or to its beginning for those who came by a link. */
export function useReturnToList(list: string) {
  const navigate = useNavigate();
  const [query] = useSearchParams();
  const returnTo = useLocation().state?.returnTo ?? query.get('returnTo');
  return () => navigate(safeInternalPath(returnTo, list));
}
