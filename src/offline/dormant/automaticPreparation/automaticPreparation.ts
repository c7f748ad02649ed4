/** Connects the automatic preparation of executions with the phone's stores and the server. */
import { LOCAL_FIRST_ENABLED } from '../../../boot/buildSettings';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { responseData } from '../../../client/responses';
import { executionStructure } from '../../../form/records/executionRecords';
import { answerPreparation } from '../../../form/records/fillingRecords';
import {
  answerOutbox,
  localFirstRunnerCoordinator,
  offlineOutboxCoordinator,
  offlineStarts,
} from '../../offlineStores';
import type { RevalidationSteps } from '../../revalidation/offlineRevalidation';
import { offlineRequestOptions } from '../../transports/requests';
import { offlineNetworkUnavailable } from '../../vault/offlineAvailability';
import { createExecutionPreparation } from '../wiring';
import {
  automaticPreparationContextKey,
  automaticPreparationStatus,
  findWorkerIfConnected,
  publishPreparationStatus,
  storePreparationStatus,
} from './currentPreparationStatus';
import { downloadAndStoreRoutine } from './ownRoutine';
import { PreparationScheduler } from './preparationRuns';
import { type BuildStartPayload, type ExecutionDeps, prepareExecutionForOffline } from './prepareExecution';
import { listReadyExecutionIds } from './readyExecutions';

/** Prepares the worker's executions one by one, in builds that don't download them together as a work package. */
export function createRoutinePreparationStep(
  buildStartPayload: BuildStartPayload,
): RevalidationSteps['downloadWork'] {
  const runs = createRoutinePreparationScheduler(buildStartPayload);
  return (_, { retryPreparations: force }) => runs.prepareRoutineIfDue({ force });
}

function createRoutinePreparationScheduler(buildStartPayload: BuildStartPayload): PreparationScheduler {
  const { work, reading } = localFirstRunnerCoordinator;
  const deps: ExecutionDeps = {
    phone: offlineOutboxCoordinator,
    local: reading,
    preparationByQuestion: LOCAL_FIRST_ENABLED ? createExecutionPreparation(work, reading) : null,
    starts: offlineStarts,
    server,
    buildStartPayload,
    isOffline: offlineNetworkUnavailable,
  };
  return new PreparationScheduler({
    worker: findWorkerIfConnected,
    contextKey: automaticPreparationContextKey,
    isOffline: offlineNetworkUnavailable,
    fetchRoutine: downloadAndStoreRoutine,
    listPreparedExecutionIds: (...listed) =>
      listReadyExecutionIds({ answers: answerOutbox, reading }, ...listed),
    prepare: (...execution) => prepareExecutionForOffline(deps, ...execution),
    status: automaticPreparationStatus,
    publish: publishPreparationStatus,
    store: storePreparationStatus,
  });
}

const server: ExecutionDeps['server'] = {
  structure: (id) => responseData(ApiClient.get(apiPath`/execucoes/${id}/estrutura`), executionStructure),
  async startExecution(id, body) {
    await ApiClient.post(apiPath`/execucoes/${id}/iniciar`, body);
  },
  prepareQuestion: (id, questionId, { grant, protocol, pendingStart }) =>
    responseData(
      ApiClient.get(apiPath`/execucoes/${id}/respostas/offline-preparacao`, {
        ...offlineRequestOptions({ grant }),
        params: {
          pergunta_id: questionId,
          ...(pendingStart && { pending_start: 1 }),
          ...(protocol === 2 && { protocol }),
        },
      }),
      answerPreparation,
    ),
};
