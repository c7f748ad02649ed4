import { ApiClient } from '../../../../client/apiClient';
import type { TargetChoice } from '../../../../client/records/targetChoice';
import type { ExecutorChoice, FormChoice } from '../../../../form/records/planningRecords';
import { offlineManualCreationCoordinator } from '../../../../offline/offlineStores';
import { offlineUnavailableReason } from '../../../../offline/runnerReadiness/unavailableReason';
import {
  type OfflineIdentity,
  offlineNetworkUnavailable,
} from '../../../../offline/vault/offlineAvailability';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { createOnServerOrPhone } from './phoneFallback';

/** Milliseconds without data from the server until the execution is created on the phone. */
const STALL_TIMEOUT_WITH_PHONE = 20_000;

interface ExecutionPlan {
  formulario_id: string;
  alvo_id: string;
  executor_id: string;
  data_programada_data: string;
  data_programada_hora: string | null;
}

/** Chosen records, whose names the phone shows until the execution is on the server. */
export interface ChosenRecords {
  form: FormChoice;
  target: TargetChoice;
  executor: ExecutorChoice;
}

/** Adds a readable reason, as errors of the phone's vault only have a code. */
function throwReadableStorageError(cause: unknown): never {
  const { reason } = offlineUnavailableReason(cause);
  throw new Error(`Não foi possível guardar o registro neste aparelho. ${reason}`, { cause });
}

/** Sends the same idempotency `key` with each attempt, so that a lost response never leads to a second execution. */
export function createExecution(
  plan: ExecutionPlan,
  { form, target, executor }: ChosenRecords,
  key: string,
  identity: OfflineIdentity | null,
  words: PortalWords,
): Promise<'server' | 'phone'> {
  const isOffline = offlineNetworkUnavailable();
  return createOnServerOrPhone({
    send: () =>
      ApiClient.post(
        '/execucoes',
        { ...plan, chave_idempotencia: key },
        { stallTimeout: identity ? STALL_TIMEOUT_WITH_PHONE : undefined },
      ),
    phone: identity && {
      isOffline,
      async create() {
        const execution = {
          ...plan,
          clientRequestId: key,
          isCreationUnanswered: !isOffline,
          formulario_nome: form.nome.trim() || words.Form,
          geolocalizacao_modo: form.geolocalizacao_modo,
          alvo_nome: target.nome.trim() || words.Target,
          alvo_codigo_externo: target.codigo_externo,
          alvo_latitude: target.latitude,
          alvo_longitude: target.longitude,
          designado_nome: executor.nome.trim(),
        };
        await offlineManualCreationCoordinator
          .createExecutionOffline(identity, execution)
          .catch(throwReadableStorageError);
        // sends the execution at once if the connection works again; if that fails, the next sync sends it
        if (!offlineNetworkUnavailable())
          offlineManualCreationCoordinator.syncPendingOfflineExecutions(identity).catch(() => {});
      },
    },
  });
}
