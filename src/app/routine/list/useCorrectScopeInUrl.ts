import { useEffect, useEffectEvent } from 'react';
import type { RoutineLists } from '../data/useRoutineLists';
import type { RoutineUrlState } from './useRoutineUrlState';

/** Corrects an invalid or forbidden scope in the URL, which would otherwise apply once the user gets the permission. */
export function useCorrectScopeInUrl(
  { requestedScope, change }: RoutineUrlState,
  { scopes, scope }: RoutineLists,
) {
  const isKnown = requestedScope === null || requestedScope === 'PROPRIAS' || requestedScope === 'EQUIPE';
  const isRefused = requestedScope === 'EQUIPE' && scope !== 'EQUIPE' && !scopes.isPending;
  const correct = useEffectEvent(() => change({ escopo: isKnown ? 'PROPRIAS' : null }));
  useEffect(() => {
    if (!isKnown || isRefused) correct();
  }, [isKnown, isRefused]);
}
