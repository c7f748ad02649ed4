/** Requests that merge the phone's answers with those given elsewhere meanwhile. */
import { ApiClient } from '../../client/apiClient';
import { apiPath } from '../../client/apiPath';
import { responseData } from '../../client/responses';
import { unchecked } from '../../text/data/schema';
import { assertConnected, getStatusAndBody, offlineRequestOptions, type StatusAndBody } from './requests';

/**
 * Throws synchronously without a connection; its callers are async, so theirs becomes a rejected
 * promise. It returns the response unread, as the callers read it differently. `path` must already
 * be built with `apiPath`.
 */
function postReconciliation(path: string, body: object, grant: string, serverId: string) {
  assertConnected();
  return ApiClient.post(path, body, offlineRequestOptions({ grant, serverId }));
}

/**
 * The result passes through `unchecked`, so its shape is the caller's to validate.
 */
export async function prepareReconciliation(
  executionId: string,
  body: object,
  grant: string,
  serverId: string,
): Promise<unknown> {
  return responseData(
    postReconciliation(apiPath`/execucoes/${executionId}/reconciliacao/preparacao`, body, grant, serverId),
    unchecked,
  );
}

export async function analyzeReconciliation(
  executionId: string,
  body: object,
  grant: string,
  serverId: string,
): Promise<unknown> {
  return responseData(
    postReconciliation(apiPath`/execucoes/${executionId}/reconciliacao/analise`, body, grant, serverId),
    unchecked,
  );
}

export async function applyReconciliation(
  executionId: string,
  body: object,
  grant: string,
  serverId: string,
): Promise<StatusAndBody> {
  // Keeps the status, which the other two requests drop, so that the caller can tell apart
  // different successful outcomes of applying.
  return getStatusAndBody(
    postReconciliation(apiPath`/execucoes/${executionId}/reconciliacao/aplicar`, body, grant, serverId),
  );
}
