import { skipToken, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { responseData } from '../../../../client/responses';
import { batchPreview, executorChoices, formChoice } from '../../../../form/records/planningRecords';
import { list } from '../../../../text/data/schema';
import { cacheKeys } from '../../../core/cacheKeys';
import { useAuth } from '../../../core/session/authContext';
import type { StoredFilters } from '../../targetSelection/selectionFilters';

export interface BatchRequest {
  formulario_id: string;
  executor_modo: string;
  data_programada_data: string;
  data_programada_hora: string | null;
  /** Empty if `filtros_alvos` selects the targets. */
  alvo_ids: string[];
  selecao_alvos_modo?: 'FILTRO_ATUAL';
  filtros_alvos?: StoredFilters;
  alvo_ids_excluidos?: string[];
  executor_id?: string;
  executores_por_alvo?: { alvo_id: string; executor_id: string }[];
}

export function useBatchFormOptions() {
  const user = useAuth().session?.user;
  return useQuery({
    queryKey: [...cacheKeys.planningChoices, 'batch-forms', user?.id, user?.empresa_id],
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/execucoes/lotes/formularios-disponiveis', { signal }), list(formChoice)),
  });
}

export function useBatchExecutorOptions(formId: string) {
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

/** Asks the server which executions it would create, without creating any. */
export const validateBatchOnServer = (request: BatchRequest, signal?: AbortSignal) =>
  responseData(ApiClient.post('/execucoes/lotes/preview', request, { signal }), batchPreview);

/** Validates the batch on the server after each change, and again after an attempt to create it (`hasResult`). */
export function useServerBatchValidation(request: BatchRequest | null, hasResult: boolean) {
  const user = useAuth().session?.user;
  return useQuery({
    queryKey: ['batch-execution-preview', user?.id, user?.empresa_id, request, hasResult],
    queryFn: request ? ({ signal }) => validateBatchOnServer(request, signal) : skipToken,
    // An unchanged batch isn't validated again, as this could remove a target that was deactivated meanwhile. A retry
    // after a lost response must send the same batch, or the server creates the other executions twice.
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
    retry: false,
  });
}
