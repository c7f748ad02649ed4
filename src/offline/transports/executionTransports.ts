/** Requests that prepare executions for work without a connection, and the answers given during it. */
import { dataOf } from '../../client/answers';
import { ApiClient } from '../../client/apiClient';
import { apiPath } from '../../client/apiPath';
import { assertConnected, offlineRequest, type StatusAndBody, statusAndBody } from './requests';

export interface QueuedRequest {
  method: string;
  path: string;
  body: unknown;
  headers: Record<string, string>;
}

/** Sends one operation of an answer queue, whose headers the queue writes itself. */
export async function httpSend({ method, path, body, headers }: QueuedRequest): Promise<StatusAndBody> {
  assertConnected();
  return statusAndBody(
    ApiClient.request({ method: method === 'POST' ? 'POST' : 'PUT', url: path, data: body, headers }),
  );
}

export function getStructure(executionId: string): Promise<unknown> {
  return dataOf(ApiClient.get(apiPath`/execucoes/${executionId}/estrutura`));
}

/** From its start on, an execution keeps the form as it is now. */
export async function freeze(executionId: string): Promise<void> {
  await ApiClient.post(apiPath`/execucoes/${executionId}/iniciar`, {});
}

export function prepareQuestion(executionId: string, questionId: string, grant: string): Promise<unknown> {
  return dataOf(
    ApiClient.get(apiPath`/execucoes/${executionId}/respostas/offline-preparacao`, {
      ...offlineRequest(10, { grant }),
      params: { pergunta_id: questionId, protocol: 2, pending_start: 1, start_contract: 1 },
    }),
  );
}
