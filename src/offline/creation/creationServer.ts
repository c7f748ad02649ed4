/** The requests by which executions that were created on the phone reach the server, and what creating them takes. */
import type { AxiosInstance, AxiosResponse } from 'axios';
import { dataOf } from '../../client/answers';
import { apiPath } from '../../client/apiPath';
import type { AnswerPayload, ExecutionAnswer, ExecutionRecord } from '../../form/records/executionRecords';
import type { FormSection } from '../../form/records/formRecords';
import type { CachedExecutor, CachedForm } from './creationRecords';

export type CreationServer = ReturnType<typeof createCreationServer>;

export function createCreationServer(http: Pick<AxiosInstance, 'get' | 'post' | 'put'>) {
  const executionPath = (executionId: string) => apiPath`/execucoes/${executionId}`;
  const get = <Data>(path: string, params?: object) =>
    dataOf<Data>(http.get<unknown, AxiosResponse<{ data: Data }>>(path, { params }));
  const post = <Data>(path: string, body: object) =>
    dataOf<Data>(http.post<unknown, AxiosResponse<{ data: Data }>>(path, body));

  return {
    forms: () => get<CachedForm[]>('/execucoes/criacao-manual/formularios-disponiveis'),
    executors: () =>
      get<CachedExecutor[]>('/execucoes/executores-disponiveis', { context: 'EXECUTOR_SELECTION' }),
    structure: (formId: string) =>
      get<FormSection[] | { sections?: FormSection[] }>(
        apiPath`/execucoes/criacao-manual/formularios/${formId}/estrutura`,
      ),
    /** As the administration of forms reads it. */
    livingStructure: (formId: string) => get<FormSection[]>(apiPath`/formularios/${formId}/estrutura`),

    create: (execution: object) =>
      post<Pick<ExecutionRecord, 'id' | 'numero_execucao'> | null>('/execucoes', execution),
    read: (executionId: string) => get<ExecutionRecord>(executionPath(executionId)),
    start: (executionId: string) => post<ExecutionRecord>(`${executionPath(executionId)}/iniciar`, {}),
    answers: (executionId: string) => get<ExecutionAnswer[]>(`${executionPath(executionId)}/respostas`),
    addAnswer: (executionId: string, answer: AnswerPayload) =>
      post<ExecutionAnswer>(`${executionPath(executionId)}/respostas`, answer),
    replaceAnswer: (executionId: string, answerId: string, answer: AnswerPayload) =>
      dataOf<ExecutionAnswer>(http.put(apiPath`/execucoes/${executionId}/respostas/${answerId}`, answer)),
    finish: (executionId: string, finish: object) =>
      post<unknown>(`${executionPath(executionId)}/finalizar`, finish),
  };
}
