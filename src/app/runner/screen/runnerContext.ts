import { createContext, useCallback, useContext, useSyncExternalStore } from 'react';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { Runner } from '../opened/openExecutionRunner';
import type { DeferredState } from '../state/DeferredState';
import type { RunnerState } from '../state/runnerState';

export interface RunnerContextValue {
  runner: Runner;
  deferred: DeferredState;
  words: PortalWords;
}

export const RunnerContext = createContext<RunnerContextValue | null>(null);

export function useRunnerContext(): RunnerContextValue {
  const open = useContext(RunnerContext);
  if (!open) throw new Error('Nenhuma execução aberta');
  return open;
}

/** True around components that may render a frame later than the questions. */
export const IsDeferredContext = createContext(false);

/**
 * Selects a value from the runner's state, and re-renders only when it changes. Updated with a short delay while the
 * worker types.
 */
export function useRunnerState<Chosen>(select: (state: RunnerState) => Chosen): Chosen {
  const { runner, deferred } = useRunnerContext();
  const shown = useContext(IsDeferredContext) ? deferred : runner.shown;
  return useSyncExternalStore(shown.subscribe, () => select(shown.getState()));
}

/** Like `useRunnerState`, but without its delay, for controlled text fields. `select` runs at every key press. */
export function useRunnerStateWithoutDelay<Chosen>(select: (state: RunnerState) => Chosen): Chosen {
  const { store } = useRunnerContext().runner;
  return useSyncExternalStore(store.subscribe, () => select(store.getState()));
}

/**
 * Draft of a question. Doesn't re-render for other questions, as there may be hundreds, nor for typed text, which its
 * field shows by itself.
 */
export function useAnswerDraft(questionId: string): AnswerDraft | undefined {
  const { store, shown } = useRunnerContext().runner;
  const subscribe = useCallback(
    (listener: () => void) => {
      const endShown = shown.subscribe(listener);
      const endEdited = store.subscribe((event) => {
        const isEdited = event.type === 'draftEdited' && event.questionId === questionId;
        if (isEdited && !('text' in event.changes)) listener();
      });
      return () => {
        endShown();
        endEdited();
      };
    },
    [store, shown, questionId],
  );
  return useSyncExternalStore(subscribe, () => store.getState().drafts[questionId]);
}
