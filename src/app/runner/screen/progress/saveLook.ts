import { isNetworkFailure } from '../../../../client/networkFailure';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { runnerSaveStatusLabel } from '../../../../offline/runnerReadiness/saveStatus';
import { ExecutionOperationError } from '../../saving/operationErrors';
import { saveProgress } from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';

export interface SaveLook {
  tone: 'default' | 'error' | 'warning' | 'success';
  text: string;
  /** For the corner of the window, where there is room for more. */
  sentence: string;
}

/** What the page says of the last save, wherever it speaks of it; null before the first one. */
export function saveLook(state: RunnerState, progress: RunnerProgress): SaveLook | null {
  const autosave = saveProgress(state);
  switch (autosave) {
    case 'idle':
      return null;
    case 'saving':
      return { tone: 'default', text: 'Salvando...', sentence: 'Salvando alterações...' };
    case 'error': {
      const text = 'Erro ao salvar';
      const isCutOff = isLineDown([...state.saves.failures.values()].at(-1));
      return { tone: 'error', text, sentence: isCutOff ? 'Erro ao salvar. Verifique sua conexão.' : text };
    }
    case 'saved': {
      const { operations, availability } = state;
      const { total, confirmed, unsaved } = progress;
      const text = runnerSaveStatusLabel({
        autosave,
        operations,
        availability,
        nativeOffline: false,
        progress: { ...progress, unsaved: unsaved > 0 },
      });
      const isComplete = unsaved === 0 && total > 0 && confirmed === total;
      return { tone: isComplete ? 'success' : 'warning', text, sentence: text };
    }
  }
}

/** The connection has nothing to do with an answer that the server has refused. */
const isLineDown = (failure: unknown) =>
  failure instanceof ExecutionOperationError
    ? failure.api.isNetworkError === true
    : isNetworkFailure(failure);
