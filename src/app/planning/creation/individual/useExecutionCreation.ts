import { createStoredIdempotencyKeys } from '../../../core/saving/lostResponses/IdempotencyKeys';
import { useOfflineIdentity } from '../../../core/session/useOfflineIdentity';
import { assertCanStartNewTask } from '../../../core/update/updateGate';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import type { Schedule } from '../schedule';
import { useIdempotentExecutionCreation } from '../useIdempotentExecutionCreation';
import { formatTargetLabel } from './ChosenTarget';
import { type ChosenRecords, createExecution } from './createExecution';

const idempotencyKeys = createStoredIdempotencyKeys(() => 'tovalin-execution');

/**
 * Creates the confirmed execution, and says whether it is on the server or only on the phone. Retries create no
 * duplicate.
 */
export function useExecutionCreation(chosen: ChosenRecords | null, schedule: Schedule, words: PortalWords) {
  const identity = useOfflineIdentity();
  const plan = chosen && {
    formulario_id: chosen.form.formulario_id,
    alvo_id: chosen.target.id,
    executor_id: chosen.executor.id,
    data_programada_data: schedule.scheduledDate,
    data_programada_hora: schedule.scheduledTime || null,
  };
  const { create, ...state } = useIdempotentExecutionCreation(
    plan,
    `o registro de ${words.execution}`,
    idempotencyKeys,
  );

  function showCreatedNotice(place: 'server' | 'phone', isShown: () => boolean) {
    const outcome = place === 'server' ? 'com sucesso' : 'localmente e será sincronizado ao reconectar';
    const text = `Registro de ${words.execution} criado ${outcome}.`;
    // the user may already be planning another execution, so the text names the target
    showSuccessNotice(isShown() || !chosen ? text : `${formatTargetLabel(chosen.target)}: ${text}`);
    return true;
  }

  return {
    ...state,
    create() {
      if (!plan) return;
      try {
        assertCanStartNewTask();
      } catch {
        // the update dialog already explains this error
        return;
      }
      create((key) => createExecution(plan, chosen, key, identity, words), showCreatedNotice);
    },
  };
}
