import { useLocation, useNavigate, useSearchParams } from 'react-router';

const PARAMETER = 'execucao';

/**
 * The execution that is open over the page stands in its address: a link can open it, and a step back closes it.
 * Closing it by its own button is that step back, or the phone's back button would open it again and again.
 */
export function useExecutionInAddress() {
  const [query] = useSearchParams();
  const { state, hash } = useLocation();
  const navigate = useNavigate();

  function address(executionId?: string) {
    const next = new URLSearchParams(query);
    if (executionId) next.set(PARAMETER, executionId);
    else next.delete(PARAMETER);
    return { search: next.toString(), hash };
  }

  return {
    openedId: query.get(PARAMETER),
    open: (id: string) => navigate(address(id), { state: { ...state, wasOpenedHere: true } }),
    close() {
      // a second press may come before the page has followed the first one
      if (!new URLSearchParams(window.location.search).has(PARAMETER)) return;
      if (state?.wasOpenedHere) navigate(-1);
      else navigate(address(), { replace: true, state });
    },
  };
}
