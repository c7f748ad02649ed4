/** Text beside the form that tells the worker where their answers are saved. */
import type { OutboxOperationState } from '../outbox/outboxRecords';
import type { OfflineAvailability } from './unavailableReason';

/**
 * Only operations and autosave come from every caller; without progress the labels can't name any
 * numbers.
 */
interface SaveStatus {
  operations: readonly { state: OutboxOperationState; last_error_message?: string }[];
  autosave: 'idle' | 'saving' | 'saved' | 'error';
  /** Whether the form's answers are stored on this phone. */
  nativeOffline: boolean;
  progress?: { unsaved: boolean; confirmed: number; total: number; verifying: boolean } | null;
  availability?: OfflineAvailability | null;
}

/**
 * Anything unsent or refused hides good news: the confirmed count appears only when the first
 * function finds nothing to report.
 */
export function runnerSaveStatusLabel(status: SaveStatus): string {
  return getUnsentAnswersLabel(status) ?? getSentAnswersLabel(status);
}

/** Text about answers that aren't saved or sent yet, or that were refused; null if there are none. */
function getUnsentAnswersLabel({ operations, autosave, nativeOffline, progress }: SaveStatus): string | null {
  const hasOperation = (state: OutboxOperationState) =>
    operations.some((operation) => operation.state === state);
  if (hasOperation('CONFLICT')) return 'Conflito — resposta local preservada';
  if (autosave === 'error') {
    return nativeOffline ? 'Não foi possível salvar neste aparelho' : 'Erro ao salvar · resposta exige ação';
  }
  // While an autosave runs, unsaved changes are expected, so the checks below decide instead, and
  // with nothing queued the label ends up as “Salvando alterações…”.
  if (progress?.unsaved && autosave !== 'saving') return 'Há alterações ainda não gravadas';
  if (hasOperation('SENDING')) return 'Sincronizando';
  // A refused answer stays PENDING and differs from a waiting one only by its error message, so
  // this must come before the general text for pending operations.
  const isRefused = operations.some((one) => one.state === 'PENDING' && one.last_error_message);
  if (isRefused) return 'Resposta não aceita pelo servidor — preservada neste aparelho';
  if (!hasOperation('PENDING')) return null;
  return progress
    ? `Salvo no aparelho, aguardando sincronização · ${progress.confirmed}/${progress.total} confirmadas`
    : 'Salvo neste aparelho, aguardando sincronização';
}

/**
 * Called only if no operation is in conflict, being sent or pending and autosave hasn't failed.
 * Progress outranks the plain list of operations, and offline readiness is mentioned only when
 * there are neither.
 */
function getSentAnswersLabel({
  operations,
  autosave,
  nativeOffline,
  progress,
  availability,
}: SaveStatus): string {
  if (autosave === 'saving') return 'Salvando alterações…';
  const isUnavailable = availability?.state === 'unavailable';
  // Comes before the counts, as they aren't settled while the stored answers are still being
  // verified.
  if (progress?.verifying) {
    return isUnavailable
      ? 'Não foi possível verificar as respostas locais'
      : 'Verificando respostas gravadas…';
  }
  if (progress) {
    return progress.total > 0
      ? `${progress.confirmed}/${progress.total} respostas confirmadas no servidor`
      : 'Nenhuma resposta gravada';
  }
  if (operations.length > 0) return 'Confirmado pelo servidor';
  const isSaved = autosave === 'saved';
  if (nativeOffline && isUnavailable) {
    return isSaved ? 'Salvo no servidor · Offline não preparado' : 'Offline não preparado';
  }
  // A missing availability counts as preparing too, so a phone that hasn't reported anything yet
  // never shows “Sem alterações pendentes”.
  if (nativeOffline && availability?.state !== 'ready') {
    return isSaved ? 'Salvo no servidor · preparando offline' : 'Preparando offline…';
  }
  return isSaved ? 'Salvo no servidor' : 'Sem alterações pendentes';
}
