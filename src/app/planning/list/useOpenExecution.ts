/*
 * Leaves the list for an execution and records where the user was, in three places: the saved
 * table position in memory, the browser's history entry and the `returnTo` address passed to the
 * next screen.
 */
import { useEffect } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { apiPath } from '../../../client/apiPath';
import { withReturnTo } from '../../core/routes/addresses/internalPaths';
import { getExecutionCardId } from './days/getExecutionCardId';
import { findTableScrollContainer } from './ExecutionsTable';
import { addScrollPosition } from './filters/listAddress';
import { saveTablePosition } from './savedPage';
import type { ExecutionList } from './useExecutionList';

/** Opens the result of an execution or the runner. Going back restores the position in the list. */
export function useOpenExecution({ address, list, words }: ExecutionList) {
  const navigate = useNavigate();
  const { pathname, key: step } = useLocation();
  const { page, pageSize } = list;
  // Notes the page for this history entry only, as `step` is given.
  useEffect(
    () => saveTablePosition({ step, query: address, page, pageSize }),
    [step, address, page, pageSize],
  );

  function savePosition(id: string): string {
    // Replaces the effect's note. Without `step`, it matches under any history key, provided that
    // the query is the same.
    saveTablePosition({ query: address, page, pageSize, scroll: findTableScrollContainer(words)?.scrollTop });
    const query = new URLSearchParams(address);
    const card = document.getElementById(getExecutionCardId(id));
    addScrollPosition(query, {
      scroll: window.scrollY,
      card: card && { key: id, top: card.getBoundingClientRect().top },
    });
    // Keeps the existing history state, in which the router stores its key.
    const place = query.size > 0 ? `${pathname}?${query}` : pathname;
    // also stores the position in the browser's history, for the back button
    window.history.replaceState(window.history.state, '', place);
    return place;
  }

  function open(id: string, screen: '' | '/executar') {
    // Has to precede navigate, as replaceState changes the current history entry, which must still
    // be the list's.
    const returnTo = savePosition(id);
    navigate(withReturnTo(apiPath`/execucoes/${id}` + screen, returnTo), { state: { returnTo } });
  }

  return {
    openResult: (id: string) => open(id, ''),
    openRunner: (id: string) => open(id, '/executar'),
  };
}
