import { useEffect, useEffectEvent } from 'react';
import type { RoutineLists } from '../data/useRoutineLists';
import type { RoutineAddress } from './useRoutineAddress';

/** Takes back a wish in the address that can't be fulfilled, so that it doesn't come true some day by surprise. */
export function useScopeInAddress({ wantedScope, change }: RoutineAddress, { scopes, scope }: RoutineLists) {
  const isKnown = wantedScope === null || wantedScope === 'PROPRIAS' || wantedScope === 'EQUIPE';
  const isRefused = wantedScope === 'EQUIPE' && scope !== 'EQUIPE' && !scopes.isPending;
  const correct = useEffectEvent(() => change({ escopo: isKnown ? 'PROPRIAS' : null }));
  useEffect(() => {
    if (!isKnown || isRefused) correct();
  }, [isKnown, isRefused]);
}
