/*
 * Chooses the sentence about where the answers are stored, first by the execution's road. For
 * 'server', the shared label function decides from the autosave state, operations and progress;
 * otherwise the road, the frozen state and the autosave state decide here.
 */
import type { RunnerProgress } from '../../../../form/filling/runnerProgress';
import { runnerSaveStatusLabel } from '../../../../offline/runnerReadiness/saveStatus';
import { roadOf } from '../../session/openedExecution';
import { isFrozen, saveProgress } from '../../session/runnerFacts';
import type { RunnerState } from '../../session/runnerState';
import { describeState } from '../describeState';

/** Where the worker's answers are at this moment. */
export function saveStatusText(state: RunnerState, progress: RunnerProgress, keepsAnswers: boolean): string {
  const road = roadOf(state.execution);
  const autosave = saveProgress(state);
  if (road === 'server') {
    return runnerSaveStatusLabel({
      autosave,
      availability: state.availability,
      operations: state.operations,
      nativeOffline: keepsAnswers,
      progress: { ...progress, unsaved: progress.unsaved > 0 },
    });
  }
  // Must come before the autosave checks, or a frozen execution could show that it is still being
  // written.
  if (isFrozen(state)) {
    return road === 'created'
      ? 'Finalizada localmente; aguardando sincronização'
      : describeState(state).label;
  }
  if (autosave === 'error') return 'Erro ao gravar no aparelho';
  if (autosave === 'saving') return 'Gravando no aparelho...';
  // Reached with any autosave value but 'error' and 'saving'.
  return road === 'created'
    ? 'Gravado no aparelho; envio ao reconectar'
    : 'Gravado no aparelho; envio após finalizar';
}
