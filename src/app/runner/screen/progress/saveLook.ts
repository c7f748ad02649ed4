import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { runnerSaveStatusLabel } from '../../../../offline/runnerReadiness/saveStatus';
import { saveProgress } from '../../state/runnerFacts';
import type { RunnerState } from '../../state/runnerState';

export interface SaveLook {
  tone: 'default' | 'error' | 'warning' | 'success';
  text: string;
}

/** What became of the answers, as every place tells it that does; null before the first of them is saved. */
export function saveLook(state: RunnerState, progress: RunnerProgress): SaveLook | null {
  const autosave = saveProgress(state);
  switch (autosave) {
    case 'idle':
      return null;
    case 'saving':
      return { tone: 'default', text: 'Salvando...' };
    case 'error':
      return { tone: 'error', text: 'Erro ao salvar' };
    case 'saved': {
      const { operations, availability } = state;
      const { answered, confirmed, unsaved } = progress;
      const text = runnerSaveStatusLabel({
        autosave,
        operations,
        availability,
        nativeOffline: false,
        progress: { ...progress, unsaved: unsaved > 0 },
      });
      return { tone: unsaved === 0 && answered === confirmed ? 'success' : 'warning', text };
    }
  }
}
