import { useEffect, useEffectEvent } from 'react';
import type { RoutineLists } from '../data/useRoutineLists';
import type { RoutineAddress } from './useRoutineAddress';

/** Corrects an invalid or forbidden scope in the URL, which would otherwise apply once the user gets the permission. */
export function useScopeInAddress({ wantedScope, change }: RoutineAddress, { scopes, scope }: RoutineLists) {
  const isKnown = wantedScope === null || wantedScope === 'PROPRIAS' || wantedScope === 'EQUIPE';
  const isRefused = wantedScope === 'EQUIPE' && scope !== 'EQUIPE' && !scopes.isPending;
  const correct = useEffectEvent(() => change({ escopo: isKnown ? 'PROPRIAS' : null }));
  useEffect(() => {
    if (!isKnown || isRefused) correct();
  }, [isKnown, isRefused]);
}
