/*
 * Chooses path and label of the back link from the route state, the query parameters and the
 * execution's id, with the lists of executions or reviews as fallback.
 */
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import type { ResultRouteState } from '../../../runner/leaving/executionResultPath';
import { safeExecutionReturnTo } from '../../../runner/leaving/returnPaths';

/** Returns the link back to the screen from which the result was opened. */
export function buildBackLink(
  executionId: string,
  state: ResultRouteState,
  parameters: URLSearchParams,
  { Routine, reviews }: PortalWords,
): { path: string; label: string } {
  const isFromReviews = state.fromReviews === true || parameters.get('from') === 'revisoes';
  const returnTo = safeExecutionReturnTo(state.returnTo || parameters.get('returnTo'), executionId);
  const path = returnTo || (isFromReviews ? '/execucoes/revisoes' : '/execucoes');
  // Checked before the origin, so a return path into the routine gets its label even with
  // `from=revisoes`.
  if (path.startsWith('/minha-rotina')) return { path, label: `Voltar para ${Routine}` };
  return { path, label: isFromReviews ? `Voltar para ${reviews}` : 'Voltar' };
}
