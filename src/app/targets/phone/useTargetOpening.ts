import { useLocation, useNavigate } from 'react-router';

/** Opens a target's own page, from which the way back leads to the same list. */
export function useTargetOpening() {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  return ({ id }: { id: string }) =>
    navigate(`/alvos/${encodeURIComponent(id)}?returnTo=${encodeURIComponent(pathname + search)}`);
}
