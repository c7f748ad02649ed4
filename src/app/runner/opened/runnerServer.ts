/** What filling an execution asks of the server. */
import { dataOf } from '../../../client/answers';
import { ApiClient, type EvidenceContext } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import type { OfflineProtocol } from '../../../form/offlineEligibility';
import type {
  AnswerPayload,
  ExecutionAnswer,
  ExecutionStructure,
  GeolocationCapture,
} from '../../../form/records/executionRecords';
import type { QuestionTypeCode } from '../../../form/records/formRecords';
import { settledMedia } from '../../../offline/evidence/evidenceQueue';
import { offlineRequest } from '../../../offline/transports/requests';
import type { ScheduleProposal } from '../state/runnerState';

export interface ChosenSchedule {
  acao_id: string;
  data_programada: string;
}

export type FinishRequest = Partial<GeolocationCapture> & {
  observacao_final: string | null;
  programacoes_automaticas?: ChosenSchedule[];
};

/** What the next answer to a question has to build on when it is given without a connection. */
export interface OfferedAnswerPreparation {
  protocol: OfflineProtocol;
  answer_type: QuestionTypeCode;
  base_revision?: string;
  answer?: ExecutionAnswer | null;
}

export const runnerServer = {
  structure: (id: string, signal?: AbortSignal) =>
    dataOf<ExecutionStructure>(ApiClient.get(apiPath`/execucoes/${id}/estrutura`, { signal })),
  answers: (id: string) => dataOf<ExecutionAnswer[]>(ApiClient.get(apiPath`/execucoes/${id}/respostas`)),
  media: (id: string) => settledMedia(() => dataOf(ApiClient.get(apiPath`/execucoes/${id}/midias`))),

  addAnswer: (id: string, payload: AnswerPayload) =>
    dataOf<ExecutionAnswer>(ApiClient.post(apiPath`/execucoes/${id}/respostas`, payload)),
  changeAnswer: (id: string, answerId: string, payload: AnswerPayload) =>
    dataOf<ExecutionAnswer>(ApiClient.put(apiPath`/execucoes/${id}/respostas/${answerId}`, payload)),

  prepareAnswer: (
    id: string,
    questionId: string,
    grant: string,
    { protocol, pendingStart = false }: { protocol?: OfflineProtocol | null; pendingStart?: boolean } = {},
  ) =>
    dataOf<OfferedAnswerPreparation>(
      ApiClient.get(apiPath`/execucoes/${id}/respostas/offline-preparacao`, {
        ...offlineRequest(10, { grant }),
        params: {
          pergunta_id: questionId,
          ...(pendingStart && { pending_start: 1 }),
          ...(protocol === 2 && { protocol }),
        },
      }),
    ),

  async uploadSignature(id: string, answerId: string, image: File): Promise<void> {
    const form = new FormData();
    form.append('arquivo', image, 'assinatura.png');
    form.append('execucao_id', id);
    form.append('resposta_id', answerId);
    form.append('tipo', 'ASSINATURA');
    // photos, leaving and the finish wait for it: on a silent line it joins the queue instead
    await ApiClient.post('/midias/upload', form, { timeout: 90_000 });
  },
  async removeMedia(mediaId: string): Promise<void> {
    await ApiClient.delete(apiPath`/midias/${mediaId}`);
  },

  proposals: (id: string) =>
    dataOf<ScheduleProposal[]>(ApiClient.get(apiPath`/execucoes/${id}/programacoes-automaticas`)),
  finish: (id: string, request: FinishRequest, evidenceContext: EvidenceContext) =>
    dataOf<ExecutionStructure>(
      ApiClient.post(apiPath`/execucoes/${id}/finalizar`, request, { evidenceContext }),
    ),
  async cancel(id: string, reason: string, signal: AbortSignal): Promise<void> {
    await ApiClient.post(apiPath`/execucoes/${id}/cancelar`, { motivo_cancelamento: reason }, { signal });
  },
};

export type RunnerServer = typeof runnerServer;
