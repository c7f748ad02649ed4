import { isNetworkFailure } from '../../../../client/networkFailure';
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { runnerSaveStatusLabel } from '../../../../offline/runnerReadiness/saveStatus';
import { ExecutionOperationError } from '../../saving/operationErrors';
import { getSaveProgress } from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';

export interface SaveStatus {
  tone: 'default' | 'error' | 'warning' | 'success';
  text: string;
  /** Longer text, for the corner of the window. */
  sentence: string;
}

/** Describes the last save, for all places that show it; null before the first one. */
export function describeSaveStatus(state: RunnerState, progress: RunnerProgress): SaveStatus | null {
  const autosave = getSaveProgress(state);
  switch (autosave) {
    case 'idle':
      return null;
    case 'saving':
      return { tone: 'default', text: 'Salvando...', sentence: 'Salvando alterações...' };
    case 'error': {
      const text = 'Erro ao salvar';
      const isCutOff = isConnectionFailure([...state.saves.failures.values()].at(-1));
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

/** Whether a save failed because of the connection, not because the server refused the answer. */
const isConnectionFailure = (failure: unknown) =>
  failure instanceof ExecutionOperationError
    ? failure.api.isNetworkError === true
    : isNetworkFailure(failure);
