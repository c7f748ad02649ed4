import { useLocation, useNavigate, useSearchParams } from 'react-router';

const PARAMETER = 'execucao';

/**
 * Keeps the open execution in the URL, so that links can open it and the back button closes it.
 * The close button also goes back in the history, as otherwise the phone's back button would open the execution again.
 */
export function useOpenedExecutionInUrl() {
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
      // ignores a second press before the page has handled the first
      if (!new URLSearchParams(window.location.search).has(PARAMETER)) return;
      if (state?.wasOpenedHere) navigate(-1);
      else navigate(address(), { replace: true, state });
    },
  };
}
