/**
 * Prepares the worker's executions one by one, in builds that don't download them together as a work package. This file
 * connects the preparation with the phone's stores and the server.
 */
import { LOCAL_FIRST_ENABLED } from '../../../boot/buildSettings';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { responseData } from '../../../client/responses';
import { executionStructure, type RoutineRow } from '../../../form/records/executionRecords';
import { answerPreparation } from '../../../form/records/fillingRecords';
import { sameJsonContent } from '../../../text/data/canonicalJson';
import { ANY_EXECUTION } from '../../localFirst/store/localFirstStore';
import {
  answerOutbox,
  localFirstRunnerCoordinator,
  offlineOutboxCoordinator,
  offlineStarts,
} from '../../offlineStores';
import type { RevalidationSteps } from '../../revalidation/offlineRevalidation';
import { freeze } from '../../transports/executionTransports';
import { offlineRequestOptions } from '../../transports/requests';
import { type OfflineIdentity, offlineNetworkUnavailable } from '../../vault/offlineAvailability';
import { createExecutionPreparation } from '../wiring';
import {
  automaticPreparationContextKey,
  automaticPreparationStatus,
  findWorkerIfConnected,
  publishPreparationStatus,
  storePreparationStatus,
} from './currentPreparationStatus';
import { downloadAndStoreRoutine } from './ownRoutine';
import { type PreparationOptions, PreparationScheduler } from './preparationRuns';
import { type ExecutionDeps, prepareExecutionForOffline } from './prepareExecution';
import { listReadyExecutionIds } from './readyExecutions';

const server: ExecutionDeps['server'] = {
  structure: (id) => responseData(ApiClient.get(apiPath`/execucoes/${id}/estrutura`), executionStructure),
  freeze,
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

const { work, reading, preparation } = localFirstRunnerCoordinator;
const deps: ExecutionDeps = {
  phone: offlineOutboxCoordinator,
  async progress(identity, id) {
    const { receivingStore } = work.getStoreAccess(identity);
    return (await receivingStore.batchProgress(ANY_EXECUTION, [id]))[id];
  },
  copies: preparation,
  preparationByQuestion: LOCAL_FIRST_ENABLED ? createExecutionPreparation(localFirstRunnerCoordinator) : null,
  starts: offlineStarts,
  server,
  isOffline: offlineNetworkUnavailable,
};

/** The worker's list as it was last prepared. */
let preparedList: readonly RoutineRow[] | undefined;
/** Rows of prepared executions, by id, so that the next run doesn't ask the server for those that are unchanged. */
const preparedRows = new Map<string, RoutineRow>();

function listReadyRows(identity: OfflineIdentity, rows: readonly RoutineRow[]): Promise<string[]> {
  const statuses = Object.fromEntries(rows.map(({ id, status }) => [id, status]));
  return listReadyExecutionIds({ answers: answerOutbox, reading }, identity, Object.keys(statuses), statuses);
}

const scheduler = new PreparationScheduler({
  worker: findWorkerIfConnected,
  contextKey: automaticPreparationContextKey,
  isOffline: offlineNetworkUnavailable,
  async fetchRoutine(...worker) {
    preparedList = await downloadAndStoreRoutine(...worker);
    return preparedList;
  },
  listPreparedExecutionIds: (identity, rows) =>
    listReadyRows(
      identity,
      rows.filter((row) => sameJsonContent(row, preparedRows.get(row.id))),
    ),
  async prepare(identity, row, isCurrent) {
    const entry = await prepareExecutionForOffline(deps, identity, row, isCurrent);
    if (entry.state === 'ready') preparedRows.set(row.id, row);
    return entry;
  },
  status: automaticPreparationStatus,
  publish: publishPreparationStatus,
  store: storePreparationStatus,
});

export const triggerAutomaticPreparation = (options?: PreparationOptions) =>
  scheduler.prepareRoutineIfDue(options);

/** Takes the place of the download of the work package. */
export const downloadWithoutPackage: RevalidationSteps['downloadWork'] = (_, { retryPreparations: force }) =>
  triggerAutomaticPreparation({ force });

/** Pause in milliseconds before a failed preparation is retried, as the list is loaded again after each one. */
const RETRY_INTERVAL = 120_000;

/** Call with the worker's own list: prepares its executions if it has changed, or if the last preparation has failed. */
export function prepareListIfDue(list: readonly RoutineRow[]): void {
  const { phase, updatedAt = '' } = automaticPreparationStatus() ?? {};
  const isRetryDue = phase === 'incomplete' && Date.now() - Date.parse(updatedAt) > RETRY_INTERVAL;
  // errors are ignored, as the status of the preparation reports them
  if (isRetryDue || !sameJsonContent(list, preparedList))
    triggerAutomaticPreparation({ force: true }).catch(() => {});
}

/** Marks which executions of a list can be filled on this phone, and which need a connection. */
export async function markPreparedExecutions(
  identity: OfflineIdentity,
  list: RoutineRow[],
): Promise<RoutineRow[]> {
  const ready = await listReadyRows(identity, list);
  return list.map((row) => {
    if (ready.includes(row.id)) return { ...row, _work_package_operational: 'READY' };
    // the team's list needn't say for each colleague's execution that it isn't on this phone
    return row.usuario_id === identity.usuarioId
      ? { ...row, _work_package_operational: 'RECEIVED_ONLY' }
      : row;
  });
}
