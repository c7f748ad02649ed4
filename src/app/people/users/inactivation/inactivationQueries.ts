import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { inactivationReport, type ReferencePage } from '../../../../client/records/people/inactivation';
import { responseData } from '../../../../client/responses';
import type { CategoryReferences } from './inactivationDependencies';

const PAGE_SIZE = 25;

/**
 * Loads the report whenever the dialog opens, but not on window focus, as it must not change while the user reads it.
 */
const ALWAYS_FRESH = { staleTime: 0, gcTime: 0, retry: false, refetchOnWindowFocus: false };

const loadInactivationReport = (userId: string, signal: AbortSignal, params?: object) =>
  responseData(
    ApiClient.get(apiPath`/usuarios/${userId}/dependencias-inativacao`, { signal, params }),
    inactivationReport,
  );

export const inactivationReportQuery = (userId: string) =>
  queryOptions({
    ...ALWAYS_FRESH,
    queryKey: ['user-inactivation-dependencies', userId],
    queryFn: ({ signal }) => loadInactivationReport(userId, signal),
  });

/** Loads references beyond those in the report. `reportedAt` identifies the report. */
export const moreUserReferencesQuery = (
  userId: string,
  reportedAt: number,
  { origin, first }: CategoryReferences,
) =>
  infiniteQueryOptions({
    ...ALWAYS_FRESH,
    queryKey: ['user-inactivation-dependencies', userId, reportedAt, origin],
    // loaded by `fetchNextPage`, when the user asks for more
    enabled: false,
    initialPageParam: first.length,
    async queryFn({ signal, pageParam: offset }) {
      const page = await loadInactivationReport(userId, signal, {
        referencias_origem: origin,
        referencias_offset: offset,
        referencias_limite: PAGE_SIZE,
      });
      return validateReferencePage(page.referencias_pagina, origin, offset);
    },
    getNextPageParam: ({ tem_mais, referencias }, _pages, offset) =>
      tem_mais && referencias.length > 0 ? offset + referencias.length : undefined,
  });

/** Throws if the server returned another page, as the list would have gaps or duplicates. */
function validateReferencePage(page: ReferencePage | null, origin: string, offset: number): ReferencePage {
  const isFitting = page?.origem === origin && page.offset === offset && !page.detalhes_restritos;
  if (!isFitting) throw new Error('A lista de referências mudou.');
  return page;
}
