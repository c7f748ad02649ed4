/** Requests that prepare executions for offline use, and that send the answers given offline. */
import { ApiClient } from '../../client/apiClient';
import { apiPath } from '../../client/apiPath';
import { responseData } from '../../client/responses';
import { unchecked } from '../../text/data/schema';
import { assertConnected, offlineRequestOptions, type StatusAndBody } from './requests';

export interface OutboxRequest {
  method: string;
  path: string;
  body: unknown;
  headers: Record<string, string>;
}

/**
 * Sends a request of the outbox. The outbox sets the headers and reads the receipt itself, as some servers respond
 * without `{ data }`.
 */
export async function httpSend({ method, path, body, headers }: OutboxRequest): Promise<StatusAndBody> {
  assertConnected();
  const verb = method === 'POST' ? 'POST' : 'PUT';
  const { status, data } = await ApiClient.request({ method: verb, url: path, data: body, headers });
  return { status, data };
}

export function getStructure(executionId: string): Promise<unknown> {
  return responseData(ApiClient.get(apiPath`/execucoes/${executionId}/estrutura`), unchecked);
}

/** Starts the execution, which then keeps the current version of its form. */
export async function freeze(executionId: string): Promise<void> {
  await ApiClient.post(apiPath`/execucoes/${executionId}/iniciar`, {});
}

export function prepareQuestion(executionId: string, questionId: string, grant: string): Promise<unknown> {
  return responseData(
    ApiClient.get(apiPath`/execucoes/${executionId}/respostas/offline-preparacao`, {
      ...offlineRequestOptions({ grant }),
      params: { pergunta_id: questionId, protocol: 2, pending_start: 1, start_contract: 1 },
    }),
    unchecked,
  );
}
