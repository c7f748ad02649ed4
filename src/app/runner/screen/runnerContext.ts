import { createContext, useCallback, useContext, useSyncExternalStore } from 'react';
import type { AnswerDraft } from '../../../form/filling/answerDraft';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import type { Runner } from '../opened/openRunner';
import type { DeferredState } from '../state/DeferredState';
import type { RunnerState } from '../state/runnerState';

export interface OpenRunner {
  runner: Runner;
  deferred: DeferredState;
  words: PortalWords;
}

export const RunnerContext = createContext<OpenRunner | null>(null);

export function useRunner(): OpenRunner {
  const open = useContext(RunnerContext);
  if (!open) throw new Error('Nenhuma execução aberta');
  return open;
}

/** True around what may be drawn a frame later than the questions. */
export const IsDeferred = createContext(false);

/** Draws again only when what `choose` returns is another value. A moment behind while somebody types. */
export function useRunnerState<Chosen>(choose: (state: RunnerState) => Chosen): Chosen {
  const { runner, deferred } = useRunner();
  const shown = useContext(IsDeferred) ? deferred : runner.shown;
  return useSyncExternalStore(shown.subscribe, () => choose(shown.read()));
}

/** Never a moment behind, and asked at every key: for the text of a field that the program draws. */
export function useTypedState<Chosen>(choose: (state: RunnerState) => Chosen): Chosen {
  const { store } = useRunner().runner;
  return useSyncExternalStore(store.subscribe, () => choose(store.read()));
}

/**
 * What stands in the fields of a question. What is entered for any other is no news to it: there may be hundreds. Nor is
 * a text while it is typed, since its field shows it already.
 */
export function useDraft(questionId: string): AnswerDraft | undefined {
  const { store, shown } = useRunner().runner;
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
  return useSyncExternalStore(subscribe, () => store.read().drafts[questionId]);
}
