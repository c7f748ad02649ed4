import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { renew } from '../../../core/renew';
import { useOfflineIdentity } from '../../../core/session/useOfflineIdentity';
import { assertCanStartNewTask, UpdateRequiredError } from '../../../core/update/updateGate';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { showSuccessNotice } from '../../../core/widgets/notices/notice';
import { useBusyAction } from '../../../core/widgets/useBusyAction';
import type { Schedule } from '../schedule';
import { useKeyedCreation } from '../useKeyedCreation';
import { type Chosen, createExecution } from './createExecution';

/** Creates what was confirmed, and says where it is. A failure can be tried again as often as people like. */
export function useCreation(words: PortalWords) {
  const queryClient = useQueryClient();
  const identity = useOfflineIdentity();
  const send = useKeyedCreation(`o registro de ${words.execution}`);
  const { busy, run } = useBusyAction();
  const [isCreated, setIsCreated] = useState(false);

  async function create(chosen: Chosen, { scheduledDate, scheduledTime }: Schedule) {
    const plan = {
      formulario_id: chosen.form.formulario_id,
      alvo_id: chosen.target.id,
      executor_id: chosen.executor.id,
      data_programada_data: scheduledDate,
      data_programada_hora: scheduledTime || null,
    };
    try {
      assertCanStartNewTask();
      const place = await send(plan, (key) => createExecution(plan, chosen, key, identity, words));
      const outcome = place === 'server' ? 'com sucesso' : 'localmente e será sincronizado ao reconectar';
      showSuccessNotice(`Registro de ${words.execution} criado ${outcome}.`);
      setIsCreated(true);
    } catch (failure) {
      // the update's own prompt speaks for it
      if (!(failure instanceof UpdateRequiredError)) throw failure;
    } finally {
      // also when only the answer got lost
      renew(queryClient, 'execution');
    }
  }

  return {
    /** Also until the page has been left. */
    isCreating: busy || isCreated,
    isCreated,
    create: (chosen: Chosen, schedule: Schedule) => run(() => create(chosen, schedule)),
  };
}
