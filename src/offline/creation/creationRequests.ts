/** Requests that upload created executions, and that download the data needed to create them. */
import type { AxiosInstance } from 'axios';
import { apiPath } from '../../client/apiPath';
import { optionalResponseData, responseData } from '../../client/responses';
import { type AnswerPayload, executionAnswer, executionRecord } from '../../form/records/executionRecords';
import { parseSnapshotSections } from '../../form/records/formRecords';
import { executorChoice, formChoice } from '../../form/records/planningRecords';
import { throwCoded } from '../../text/data/codedErrors';
import { isRecord } from '../../text/data/records';
import { id, list, record, text, transform, unchecked, withAliases } from '../../text/data/schema';
import { executionNumber } from '../../text/executionNumbers';

/**
 * Builds a set of request functions over an HTTP client and takes this type from the factory's
 * return value, so a change to a request there also changes what `CreationDeps.server` must
 * provide. Replies pass through schemas before callers see them, except those of the start and the
 * finish, which come back as raw responses. Creating an execution and adding an answer also insist
 * on a receipt, because the ids in it are needed to address what was stored.
 */
export type CreationRequests = ReturnType<typeof createRequestsForOfflineExecutions>;

/** Some servers send the sections without an object around them. */
const formSections = transform(unchecked, (sent) =>
  parseSnapshotSections(isRecord(sent) ? sent.sections : sent),
);

const createdExecution = record({ id, numero_execucao: executionNumber });
/**
 * The time of the answer may also arrive under the name `respondido_em`.
 */
const storedAnswer = record({ id, updated_at: withAliases(text(), 'respondido_em') });

export function createRequestsForOfflineExecutions(http: Pick<AxiosInstance, 'get' | 'post' | 'put'>) {
  // The start, the answers and the finish append their own suffix: for execution `42`, the start
  // posts to `/execucoes/42/iniciar`.
  const executionPath = (executionId: string) => apiPath`/execucoes/${executionId}`;

  return {
    forms: () =>
      responseData(http.get('/execucoes/criacao-manual/formularios-disponiveis'), list(formChoice)),
    executors() {
      const params = { context: 'EXECUTOR_SELECTION' };
      return responseData(http.get('/execucoes/executores-disponiveis', { params }), list(executorChoice));
    },
    structure: (formId: string) =>
      responseData(
        http.get(apiPath`/execucoes/criacao-manual/formularios/${formId}/estrutura`),
        formSections,
      ),
    /** For older servers without `structure`. Needs the permission to see forms. */
    adminFormStructure: (formId: string) =>
      responseData(http.get(apiPath`/formularios/${formId}/estrutura`), formSections),

    // A reply without data counts as a failure even if the post succeeded, since no later step can
    // address the execution without its server id.
    async create(execution: object) {
      const created = await optionalResponseData(http.post('/execucoes', execution), createdExecution);
      return created ?? throwCoded('OFFLINE_CREATE_SERVER_RESPONSE_INVALID');
    },
    read: (executionId: string) => responseData(http.get(executionPath(executionId)), executionRecord),
    start: (executionId: string) => http.post(`${executionPath(executionId)}/iniciar`, {}),
    answers: (executionId: string) =>
      responseData(http.get(`${executionPath(executionId)}/respostas`), list(executionAnswer)),
    // The receipt's `id` is what `replaceAnswer` needs as `answerId` to change this answer later,
    // so a missing receipt throws.
    async addAnswer(executionId: string, answer: AnswerPayload) {
      const request = http.post(`${executionPath(executionId)}/respostas`, answer);
      return (
        (await optionalResponseData(request, storedAnswer)) ?? throwCoded('OFFLINE_ANSWER_RECEIPT_MISSING')
      );
    },
    // The caller already knows the answer's id, so a reply without data is no error here. Callers
    // must be ready for a result without `updated_at`.
    replaceAnswer: (executionId: string, answerId: string, answer: AnswerPayload) =>
      optionalResponseData(
        http.put(apiPath`/execucoes/${executionId}/respostas/${answerId}`, answer),
        storedAnswer,
      ),
    finish: (executionId: string, finish: object) =>
      http.post(`${executionPath(executionId)}/finalizar`, finish),
  };
}
