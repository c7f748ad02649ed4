import { createContext, useContext, useSyncExternalStore } from 'react';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { Runner } from '../session/openRunner';
import type { RunnerState } from '../session/runnerState';

export interface OpenRunner {
  runner: Runner;
  words: PortalWords;
}

export const RunnerContext = createContext<OpenRunner | null>(null);

export function useRunner(): OpenRunner {
  const open = useContext(RunnerContext);
  if (!open) throw new Error('Nenhuma execução aberta');
  return open;
}

/** Draws again only when what `choose` answers is another value. A moment behind while somebody types. */
export function useRunnerState<Chosen>(choose: (state: RunnerState) => Chosen): Chosen {
  const { shown } = useRunner().runner;
  return useSyncExternalStore(shown.subscribe, () => choose(shown.read()));
}

/** Every key asks for it: only for the fields themselves, and for what keeps their text from being lost. */
export function useTypedState<Chosen>(choose: (state: RunnerState) => Chosen): Chosen {
  const { store } = useRunner().runner;
  return useSyncExternalStore(store.subscribe, () => choose(store.read()));
}
