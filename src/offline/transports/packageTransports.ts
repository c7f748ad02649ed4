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
import { isExecutionNotFoundError } from '../refusals';
import { nativeConnected } from '../vault/connectivity';
import {
  assertConnected,
  getStatusAndBody,
  isSelectedServer,
  offlineRequestOptions,
  type StatusAndBody,
} from './requests';

/**
 * Resolves with the status as well as the body, so that the caller can tell several successful
 * statuses apart. As the function is async, a missing connection reaches the caller as a rejected
 * promise and not as a synchronous throw.
 */
export async function sendDbFirst(
  executionId: string,
  request: object,
  grant: string,
  serverId: string,
): Promise<StatusAndBody> {
  assertConnected();
  const path = apiPath`/execucoes/${executionId}/sincronizacao-local/db-first`;
  return getStatusAndBody(ApiClient.post(path, request, offlineRequestOptions({ grant, serverId })));
}

/**
 * Doesn't check the connection first, unlike `sendDbFirst`: the request goes out even while the
 * phone reports none, and its failure is then the caller's to handle. The body passes through
 * `unchecked`, so callers must validate it before they rely on its shape.
 */
export function preflight(executionId: string, grant: string, serverId: string): Promise<unknown> {
  const path = apiPath`/execucoes/${executionId}/sincronizacao-local/preparacao`;
  return responseData(ApiClient.get(path, offlineRequestOptions({ grant, serverId })), unchecked);
}

/** Former request for sending finished executions, replaced by `sendDbFirst`. */
export async function sendPackage(
  executionId: string,
  body: object,
  grant: string,
  serverId: string,
): Promise<StatusAndBody> {
  assertConnected();
  const path = apiPath`/execucoes/${executionId}/sincronizacao-local`;
  return getStatusAndBody(ApiClient.post(path, body, offlineRequestOptions({ grant, serverId })));
}

/**
 * `packageId` narrows the query to one package of the execution. As in `preflight`, the connection
 * isn't checked and the result is unvalidated.
 */
export function readReceipt(
  executionId: string,
  packageId: string,
  grant: string,
  serverId: string,
): Promise<unknown> {
  return responseData(
    ApiClient.get(apiPath`/execucoes/${executionId}/sincronizacao-local/recibo`, {
      ...offlineRequestOptions({ grant, serverId }),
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
    ApiClient.post('/execucoes/minha-rotina/pacote', request, offlineRequestOptions({ grant, serverId })),
    workPackagePage,
  );
}

/** What happened to an execution that is no longer in the work package; TRANSIENT if that is unknown for now. */
export type RemovedExecutionStatus =
  Infer<typeof removedExecution>['execution']['status'] | 'TRANSIENT' | 'DELETED' | 'DENIED';

/**
 * Turns failures into a status instead of rejecting, so callers need to handle only the returned
 * value.
 */
export async function probeRemovedExecutionStatus(
  executionId: string,
  grant: string,
  serverId: string,
): Promise<RemovedExecutionStatus> {
  try {
    // Must come before the request: another server may not know this execution, and its "not
    // found" would be read as DENIED.
    if (!nativeConnected() || !isSelectedServer(serverId)) return 'TRANSIENT';
    const { execution } = await responseData(
      ApiClient.get(apiPath`/execucoes/${executionId}/sincronizacao-local/diagnostico`, {
        ...offlineRequestOptions({ grant, serverId }),
        params: { version: 1 },
      }),
      removedExecution,
    );
    // The schema has already narrowed the status: CANCELADA stays as it is, while PENDENTE arrives
    // here as OTHER.
    return execution.status;
  } catch (failure) {
    return toRemovedExecutionStatus(failure);
  }
}

/**
 * The two specific codes must be tested before the general 409, which would otherwise turn both
 * into OTHER.
 */
export function toRemovedExecutionStatus(failure: unknown): RemovedExecutionStatus {
  const { status, code } = normaliseError(failure);
  if (status === 409 && code === 'LOCALFIRST_EXECUTION_REMOVED') return 'DELETED';
  if (status === 409 && code === 'LOCALFIRST_EXECUTION_CANCELLED') return 'CANCELADA';
  if (status === 409) return 'OTHER';
  // DENIED needs the error that names the execution as not found. A 404 with another code or an
  // empty body, a 403 and a 503 all give TRANSIENT, which leaves the question open.
  return isExecutionNotFoundError(failure) ? 'DENIED' : 'TRANSIENT';
}
