/** Queries of the process viewer. Responses are cached for 30 seconds. */
import { queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { responseData } from '../../../client/responses';
import {
  type FlowGraph,
  flowGraph,
  formProcessLinks,
  processRevisionGraph,
} from '../../../form/records/processRecords';
import { cacheKeys } from '../../core/cacheKeys';
import { MISSING_PERMISSION } from './failureTexts';
import { loadAllFormProcessLinks } from './processLinks';

const staleTime = 30_000;

export const formProcessLinksQuery = (formId: string) =>
  queryOptions({
    queryKey: [...cacheKeys.formUses, formId],
    queryFn: ({ signal }) =>
      loadAllFormProcessLinks((limite, offset) =>
        responseData(
          ApiClient.get(apiPath`/formularios/${formId}/dependencias`, { signal, params: { limite, offset } }),
          formProcessLinks,
        ),
      ),
    staleTime,
    retry: false,
  });

/**
 * Loads the published revision, unless `revisionId` is given. Fails without a request if the user may not view
 * processes.
 */
export const processRevisionQuery = (processId: string, revisionId: string | null, mayView: boolean) =>
  queryOptions({
    queryKey: [...cacheKeys.processes, processId, revisionId ?? 'vigente'],
    queryFn: ({ signal }) => {
      if (!mayView) throw new Error(MISSING_PERMISSION);
      const path = revisionId
        ? apiPath`/processos/${processId}/revisoes/${revisionId}/grafo`
        : apiPath`/processos/${processId}/grafo`;
      return responseData(
        ApiClient.get(path, { signal, params: { modo: 'completo' } }),
        processRevisionGraph,
      );
    },
    staleTime,
    retry: false,
  });

/** Loads the forms that are connected by automation: the whole chain, or only the direct neighbours. */
export const connectedFormsQuery = (formId: string, modo: FlowGraph['modo']) =>
  queryOptions({
    queryKey: [...cacheKeys.formChains, formId, modo],
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/formularios/${formId}/processo-automacoes`, { signal, params: { modo } }),
        flowGraph,
      ),
    staleTime,
  });
