/** What the server is asked about a batch, and what it says. */
import { skipToken, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { responseData } from '../../../../client/responses';
import { batchPreview, executorChoices, formChoice } from '../../../../form/records/planningRecords';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { useAuth } from '../../../core/session/authContext';
import type { CapturedFilters } from '../../targetSelection/selectionFilters';

export interface BatchRequest {
  formulario_id: string;
  executor_modo: string;
  data_programada_data: string;
  data_programada_hora: string | null;
  /** Empty when a filter stands for them. */
  alvo_ids: string[];
  selecao_alvos_modo?: 'FILTRO_ATUAL';
  filtros_alvos?: CapturedFilters;
  alvo_ids_excluidos?: string[];
  executor_id?: string;
  executores_por_alvo?: { alvo_id: string; executor_id: string }[];
}

export function useBatchForms() {
  const user = useAuth().session?.user;
  return useQuery({
    queryKey: [...cacheKeys.planningChoices, 'batch-forms', user?.id, user?.empresa_id],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/execucoes/lotes/formularios-disponiveis', { signal }), list(formChoice)),
  });
}

export function useBatchExecutors(formId: string) {
  const user = useAuth().session?.user;
  return useQuery({
    queryKey: [...cacheKeys.planningChoices, 'batch-executors', user?.id, user?.empresa_id, formId],
    queryFn: formId
      ? async ({ signal }) => {
          const params = { formulario_id: formId };
          const request = ApiClient.get('/execucoes/lotes/executores-disponiveis', { params, signal });
          return (await responseData(request, executorChoices)).items;
        }
      : skipToken,
    staleTime: 0,
  });
}

/** What would become of it now. */
export const checkBatch = (request: BatchRequest, signal?: AbortSignal) =>
  responseData(ApiClient.post('/execucoes/lotes/preview', request, { signal }), batchPreview);

/**
 * Has the server check a batch that is complete, and again whenever it changes, or once it `hasResult`: what was refused
 * then has been changed by somebody else since.
 */
export function useBatchPreview(request: BatchRequest | null, hasResult: boolean) {
  const user = useAuth().session?.user;
  return useQuery({
    queryKey: ['batch-execution-preview', user?.id, user?.empresa_id, request, hasResult],
    queryFn: request ? ({ signal }) => checkBatch(request, signal) : skipToken,
    // Each change is checked anew. A batch that stays as it is isn't: one whose response was lost could no longer be
    // sent again if a target had become unfit meanwhile, and the next one would create the others twice.
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
  });
}
