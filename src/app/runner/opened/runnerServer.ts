/** Requests to the server while an execution is filled. */
import { ApiClient, type EvidenceContext } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { optionalResponseData, responseData } from '../../../client/responses';
import { createLocalAnswerId } from '../../../form/filling/localAnswerIds';
import type { OfflineProtocol } from '../../../form/offlineEligibility';
import {
  type AnswerPayload,
  type ExecutionAnswer,
  executionAnswer,
  executionStructure,
  type GeolocationCapture,
  mediaItem,
} from '../../../form/records/executionRecords';
import { answerPreparation, scheduleProposal } from '../../../form/records/fillingRecords';
import { readMediaNotInQueue } from '../../../offline/evidence/evidenceQueue';
import { offlineRequestOptions } from '../../../offline/transports/requests';
import { type Infer, id, list, parse, record } from '../../../text/data/schema';

export interface ChosenSchedule {
  acao_id: string;
  data_programada: string;
}

/**
 * The position may be left out, but `observacao_final` must be given, with null for no
 * observation.
 */
export type FinishRequest = Partial<GeolocationCapture> & {
  observacao_final: string | null;
  programacoes_automaticas?: ChosenSchedule[];
};

/**
 * A plain object, because the session check copies its methods with `Object.entries`, which would
 * miss the prototype methods of a class. Methods call each other through `runnerServer`, not
 * `this`, so such inner calls go to the unwrapped method, and the check surrounds the outer call
 * as a whole.
 */
export const runnerServer = {
  structure: (id: string, signal?: AbortSignal) =>
    responseData(ApiClient.get(apiPath`/execucoes/${id}/estrutura`, { signal }), executionStructure),
  answers: (id: string) =>
    responseData(ApiClient.get(apiPath`/execucoes/${id}/respostas`), list(executionAnswer)),
  // The request is handed over as a function, so `readMediaNotInQueue` decides when it runs.
  media: (id: string) =>
    readMediaNotInQueue(() => responseData(ApiClient.get(apiPath`/execucoes/${id}/midias`), list(mediaItem))),

  // Returns the sent values completed with the server's id if the response contains one, such as
  // `a1`. Otherwise the answer is looked up by its question in the list, and a failure of that
  // second request rejects the call although the first one went through.
  async addAnswer(executionId: string, payload: AnswerPayload): Promise<ExecutionAnswer> {
    const path = apiPath`/execucoes/${executionId}/respostas`;
    const stored = await optionalResponseData(ApiClient.post(path, payload), storedAnswer);
    if (stored) return buildStoredAnswer(payload, stored);
    // photos are attached to the answer's id, which some servers return only in the list of answers
    const answers = await runnerServer.answers(executionId);
    const answer = answers.find(({ pergunta_id }) => pergunta_id === payload.pergunta_id);
    // If the list lacks the question as well, the answer gets an id made on this device, so
    // callers can't assume that the server knows the returned id.
    return answer ?? buildStoredAnswer(payload, { id: createLocalAnswerId(payload.pergunta_id) });
  },
  // Resolves with the values that were sent, not with those in the server's list, which is read
  // only to prove that the real server responded. The id comes from the response, or from the
  // argument if there is none.
  async changeAnswer(executionId: string, id: string, payload: AnswerPayload): Promise<ExecutionAnswer> {
    const path = apiPath`/execucoes/${executionId}/respostas/${id}`;
    const stored = await optionalResponseData(ApiClient.put(path, payload), storedAnswer);
    // fails if the response came from a proxy or a Wi-Fi login page, so that the answer is sent again
    if (!stored) await runnerServer.answers(executionId);
    return buildStoredAnswer(payload, stored ?? { id });
  },

  // Optional parameters are left out rather than sent as false: `pending_start` appears only for a
  // pending start, and `protocol` only if it is 2. The grant travels in the request options, not
  // in the parameters.
  prepareAnswer: (
    id: string,
    questionId: string,
    grant: string,
    { protocol, pendingStart = false }: { protocol?: OfflineProtocol | null; pendingStart?: boolean } = {},
  ) =>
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

  // Needs the id of a stored answer, so the answer must be saved first. The file is sent as
  // `assinatura.png`, whatever name the image has.
  async uploadSignature(id: string, answerId: string, image: File): Promise<void> {
    const form = new FormData();
    form.append('arquivo', image, 'assinatura.png');
    form.append('execucao_id', id);
    form.append('resposta_id', answerId);
    form.append('tipo', 'ASSINATURA');
    // the finish waits for this upload, so after 90 seconds without data the upload queue takes over
    await ApiClient.post('/midias/upload', form, { stallTimeout: 90_000 });
  },
  async removeMedia(mediaId: string): Promise<void> {
    await ApiClient.delete(apiPath`/midias/${mediaId}`);
  },

  proposals: (id: string) =>
    responseData(ApiClient.get(apiPath`/execucoes/${id}/programacoes-automaticas`), list(scheduleProposal)),
  // The caller passes the evidence context along with the request. The response is the whole
  // structure of the execution, not just a confirmation.
  finish: (id: string, request: FinishRequest, evidenceContext: EvidenceContext) =>
    responseData(
      ApiClient.post(apiPath`/execucoes/${id}/finalizar`, request, { evidenceContext }),
      executionStructure,
    ),
  // Aborting ends only the wait: a request that has already reached the server may still cancel
  // the execution.
  async cancel(id: string, reason: string, signal: AbortSignal): Promise<void> {
    await ApiClient.post(apiPath`/execucoes/${id}/cancelar`, { motivo_cancelamento: reason }, { signal });
  },
};

/**
 * Requires only the id, as the other values can be filled in from what was sent. It may stand
 * below `runnerServer`, because the methods read it only when they are called.
 */
const storedAnswer = record({ id });

/** Completes the server's response with the values that were sent. */
const buildStoredAnswer = (sent: AnswerPayload, response: Infer<typeof storedAnswer>) =>
  parse(executionAnswer, { ...sent, ...response }) as ExecutionAnswer;

export type RunnerServer = typeof runnerServer;
