import { useLocation, useNavigate } from 'react-router';

/** Opens a target's page, which leads back to this list with the same filters. */
export function useOpenTargetPage() {
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  return ({ id }: { id: string }) =>
    navigate(`/alvos/${encodeURIComponent(id)}?returnTo=${encodeURIComponent(pathname + search)}`);
}
