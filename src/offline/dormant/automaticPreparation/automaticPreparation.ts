/** Connects the automatic preparation with the phone's stores and the server. */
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
import { createPreparationByQuestion } from '../wiring';
import {
  automaticPreparationContextKey,
  automaticPreparationStatus,
  connectedWorkerHere,
  publishCoverage,
  storeCoverage,
} from './coverage';
import { fetchOwnRoutine } from './ownRoutine';
import { PreparationRuns } from './preparationRuns';
import { type BuildStartPayload, type ExecutionDeps, prepareExecutionForOffline } from './prepareExecution';
import { readyExecutionIds } from './readyExecutions';

/** Replaces the download of the work package: prepares the worker's executions one by one. */
export function prepareOneByOne(buildStartPayload: BuildStartPayload): RevalidationSteps['downloadWork'] {
  const runs = createRuns(buildStartPayload);
  return (_, { retryPreparations: force }) => runs.trigger({ force });
}

function createRuns(buildStartPayload: BuildStartPayload): PreparationRuns {
  const { work, reading } = localFirstRunnerCoordinator;
  const deps: ExecutionDeps = {
    phone: offlineOutboxCoordinator,
    local: reading,
    whole: LOCAL_FIRST_ENABLED ? createPreparationByQuestion(work, reading) : null,
    starts: offlineStarts,
    server,
    buildStartPayload,
    isOffline: offlineNetworkUnavailable,
  };
  return new PreparationRuns({
    worker: connectedWorkerHere,
    contextKey: automaticPreparationContextKey,
    isOffline: offlineNetworkUnavailable,
    fetchRoutine: fetchOwnRoutine,
    listReady: (...listed) => readyExecutionIds({ answers: answerOutbox, reading }, ...listed),
    prepare: (...execution) => prepareExecutionForOffline(deps, ...execution),
    status: automaticPreparationStatus,
    publish: publishCoverage,
    store: storeCoverage,
  });
}

const server: ExecutionDeps['server'] = {
  structure: (id) => responseData(ApiClient.get(apiPath`/execucoes/${id}/estrutura`), executionStructure),
  async start(id, body) {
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
