/** The requests by which executions that were created on the phone reach the server, and what creating them takes. */
import type { AxiosInstance } from 'axios';
import { apiPath } from '../../client/apiPath';
import { dataIfAny, dataOf } from '../../client/responses';
import { type AnswerPayload, executionAnswer, executionRecord } from '../../form/records/executionRecords';
import { readSections } from '../../form/records/formRecords';
import { executorChoice, formChoice } from '../../form/records/planningRecords';
import { throwCoded } from '../../text/data/codedErrors';
import { alsoCalled, asSent, derived, id, list, record, text } from '../../text/data/door';
import { isRecord } from '../../text/data/records';
import { executionNumber } from '../../text/executionNumbers';

/**
 * Wraps an HTTP client in one function per request, with paths and reply schemas kept here so that
 * callers deal only in ids and payloads. Reads and stored answers come back as parsed records,
 * while the start and the finish hand over the response unparsed. The id that `create` returns is
 * the one that the other calls on an execution take.
 */
export type CreationServer = ReturnType<typeof createCreationServer>;

/** Some servers send the sections alone. */
const formSections = derived(asSent, (sent) => readSections(isRecord(sent) ? sent.sections : sent));

const createdExecution = record({ id, numero_execucao: executionNumber });
/**
 * Both adding and replacing an answer read their receipt with this schema, which also takes the
 * time from `respondido_em`.
 */
const storedAnswer = record({ id, updated_at: alsoCalled(text(), 'respondido_em') });

/**
 * Asks for just three methods of the client, so any object that has them will do.
 */
export function createCreationServer(http: Pick<AxiosInstance, 'get' | 'post' | 'put'>) {
  const executionPath = (executionId: string) => apiPath`/execucoes/${executionId}`;

  return {
    forms: () => dataOf(http.get('/execucoes/criacao-manual/formularios-disponiveis'), list(formChoice)),
    executors() {
      const params = { context: 'EXECUTOR_SELECTION' };
      return dataOf(http.get('/execucoes/executores-disponiveis', { params }), list(executorChoice));
    },
    structure: (formId: string) =>
      dataOf(http.get(apiPath`/execucoes/criacao-manual/formularios/${formId}/estrutura`), formSections),
    /** As the administration of forms reads it. */
    livingStructure: (formId: string) =>
      dataOf(http.get(apiPath`/formularios/${formId}/estrutura`), formSections),

    // Without a receipt the code throws instead of returning null, so a caller that gets a result
    // can rely on its `id`.
    async create(execution: object) {
      const created = await dataIfAny(http.post('/execucoes', execution), createdExecution);
      return created ?? throwCoded('OFFLINE_CREATE_SERVER_RESPONSE_INVALID');
    },
    read: (executionId: string) => dataOf(http.get(executionPath(executionId)), executionRecord),
    start: (executionId: string) => http.post(`${executionPath(executionId)}/iniciar`, {}),
    answers: (executionId: string) =>
      dataOf(http.get(`${executionPath(executionId)}/respostas`), list(executionAnswer)),
    // Throws if the reply has no data, although the server may have stored the answer by then. A
    // caller can't take this error as proof that nothing arrived.
    async addAnswer(executionId: string, answer: AnswerPayload) {
      const request = http.post(`${executionPath(executionId)}/respostas`, answer);
      return (await dataIfAny(request, storedAnswer)) ?? throwCoded('OFFLINE_ANSWER_RECEIPT_MISSING');
    },
    // Unlike `addAnswer`, it passes a missing receipt on to the caller, as the answer's id is
    // known beforehand.
    replaceAnswer: (executionId: string, answerId: string, answer: AnswerPayload) =>
      dataIfAny(http.put(apiPath`/execucoes/${executionId}/respostas/${answerId}`, answer), storedAnswer),
    // The body goes out as given and the reply isn't parsed, so callers learn only whether the
    // request succeeded.
    finish: (executionId: string, finish: object) =>
      http.post(`${executionPath(executionId)}/finalizar`, finish),
  };
}
