/** Requests that send finished executions, and that download the work package. */

import { ApiClient } from '../../client/apiClient';
import { apiPath } from '../../client/apiPath';
import { normaliseError } from '../../client/errors';
import { responseData } from '../../client/responses';
import {
  removedExecution,
  type WorkPackagePage,
  type WorkPackageRequest,
  workPackagePage,
} from '../../form/records/workPackageRecords';
import { type Infer, unchecked } from '../../text/data/schema';
import { isExecutionGone } from '../refusals';
import { nativeConnected } from '../vault/connectivity';
import {
  assertConnected,
  isSelectedServer,
  offlineRequest,
  type StatusAndBody,
  statusAndBody,
} from './requests';

export async function sendDbFirst(
  executionId: string,
  request: object,
  grant: string,
  serverId: string,
): Promise<StatusAndBody> {
  assertConnected();
  const path = apiPath`/execucoes/${executionId}/sincronizacao-local/db-first`;
  return statusAndBody(ApiClient.post(path, request, offlineRequest({ grant, serverId })));
}

export function preflight(executionId: string, grant: string, serverId: string): Promise<unknown> {
  const path = apiPath`/execucoes/${executionId}/sincronizacao-local/preparacao`;
  return responseData(ApiClient.get(path, offlineRequest({ grant, serverId })), unchecked);
}

/** Former request for sending finished executions, replaced by `sendDbFirst`. */
export async function sendPackage(executionId: string, body: object, grant: string): Promise<StatusAndBody> {
  assertConnected();
  const path = apiPath`/execucoes/${executionId}/sincronizacao-local`;
  return statusAndBody(ApiClient.post(path, body, offlineRequest({ grant })));
}

export function readReceipt(
  executionId: string,
  packageId: string,
  grant: string,
  serverId: string,
): Promise<unknown> {
  return responseData(
    ApiClient.get(apiPath`/execucoes/${executionId}/sincronizacao-local/recibo`, {
      ...offlineRequest({ grant, serverId }),
      params: { version: 1, package_id: packageId },
    }),
    unchecked,
  );
}

/** Callers must validate the page before they use it. */
export function downloadWorkPackage(
  request: WorkPackageRequest,
  grant: string,
  serverId: string,
): Promise<WorkPackagePage> {
  return responseData(
    ApiClient.post('/execucoes/minha-rotina/pacote', request, offlineRequest({ grant, serverId })),
    workPackagePage,
  );
}

/** What happened to an execution that is no longer in the work package; TRANSIENT if that is unknown for now. */
export type RemovedExecutionStatus =
  Infer<typeof removedExecution>['execution']['status'] | 'TRANSIENT' | 'DELETED' | 'DENIED';

export async function probeRemovedExecutionStatus(
  executionId: string,
  grant: string,
  serverId: string,
): Promise<RemovedExecutionStatus> {
  try {
    if (!nativeConnected() || !isSelectedServer(serverId)) return 'TRANSIENT';
    const { execution } = await responseData(
      ApiClient.get(apiPath`/execucoes/${executionId}/sincronizacao-local/diagnostico`, {
        ...offlineRequest({ grant, serverId }),
        params: { version: 1 },
      }),
      removedExecution,
    );
    return execution.status;
  } catch (failure) {
    return removalToldBy(failure);
  }
}

export function removalToldBy(failure: unknown): RemovedExecutionStatus {
  const { status, code } = normaliseError(failure);
  if (status === 409 && code === 'LOCALFIRST_EXECUTION_REMOVED') return 'DELETED';
  if (status === 409 && code === 'LOCALFIRST_EXECUTION_CANCELLED') return 'CANCELADA';
  if (status === 409) return 'OTHER';
  return isExecutionGone(failure) ? 'DENIED' : 'TRANSIENT';
}
