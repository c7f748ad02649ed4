/** The automatic preparation, wired to this phone and the server. */
import { LOCAL_FIRST_ENABLED } from '../../../boot/buildSettings';
import { dataOf } from '../../../client/answers';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { ExecutionStructure } from '../../../form/executionRecords';
import { localFirstRunnerCoordinator, offlineOutboxCoordinator, offlineStarts } from '../../offlineStores';
import { offlineRequest } from '../../transports/requests';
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
import { PreparationRuns, type PreparationWish } from './preparationRuns';
import type { AutomaticPreparationStatus } from './preparationStatus';
import { type BuildStartPayload, type ExecutionWorld, prepareExecutionForOffline } from './prepareExecution';

let runs: PreparationRuns | undefined;

/** Answers how it ended, or null where nothing can be prepared. */
export function triggerAutomaticPreparation(
  buildStartPayload: BuildStartPayload,
  wish?: PreparationWish,
): Promise<AutomaticPreparationStatus | null> {
  runs ??= createRuns(buildStartPayload);
  return runs.trigger(wish);
}

function createRuns(buildStartPayload: BuildStartPayload): PreparationRuns {
  const { work, reading } = localFirstRunnerCoordinator;
  const world: ExecutionWorld = {
    phone: offlineOutboxCoordinator,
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
    listReady: offlineOutboxCoordinator.listReadyExecutionIds,
    prepare: (...execution) => prepareExecutionForOffline(world, ...execution),
    status: automaticPreparationStatus,
    publish: publishCoverage,
    store: storeCoverage,
  });
}

const server: ExecutionWorld['server'] = {
  structure: (id) => dataOf<ExecutionStructure>(ApiClient.get(apiPath`/execucoes/${id}/estrutura`)),
  async start(id, body) {
    await ApiClient.post(apiPath`/execucoes/${id}/iniciar`, body);
  },
  prepareQuestion: (id, questionId, { grant, protocol, pendingStart }) =>
    dataOf(
      ApiClient.get(apiPath`/execucoes/${id}/respostas/offline-preparacao`, {
        ...offlineRequest(10, { grant }),
        params: {
          pergunta_id: questionId,
          ...(pendingStart && { pending_start: 1 }),
          ...(protocol === 2 && { protocol }),
        },
      }),
    ),
};
