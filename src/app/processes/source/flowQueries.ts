/** Processes, their uses of a form, and the chains of forms. All of it stays good for half a minute of looking around. */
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
import { MISSING_RIGHT } from './failureTexts';
import { readProcessLinks } from './processLinks';

const staleTime = 30_000;

export const processLinksQuery = (formId: string) =>
  queryOptions({
    queryKey: [...cacheKeys.formUses, formId],
    queryFn: ({ signal }) =>
      readProcessLinks((limite, offset) =>
        responseData(
          ApiClient.get(apiPath`/formularios/${formId}/dependencias`, { signal, params: { limite, offset } }),
          formProcessLinks,
        ),
      ),
    staleTime,
    retry: false,
  });

/** The revision in force, unless one is named. Whoever may not look at processes is told so without a request. */
export const processQuery = (processId: string, revisionId: string | null, mayView: boolean) =>
  queryOptions({
    queryKey: [...cacheKeys.processes, processId, revisionId ?? 'vigente'],
    queryFn: ({ signal }) => {
      if (!mayView) throw new Error(MISSING_RIGHT);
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

/** Forms that lead to each other by their automation: the whole chain, or the nearest ones only. */
export const formChainQuery = (formId: string, modo: FlowGraph['modo']) =>
  queryOptions({
    queryKey: [...cacheKeys.formChains, formId, modo],
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/formularios/${formId}/processo-automacoes`, { signal, params: { modo } }),
        flowGraph,
      ),
    staleTime,
  });
