import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { responseData } from '../../../../client/responses';
import { executionStructure, mediaItem } from '../../../../form/records/executionRecords';
import { list, type Schema } from '../../../../text/data/schema';
import { useIsUserActive } from '../../../core/presence/useIsUserActive';
import { buildExecutionReport } from '../../answers/reportContent';
import { POLLING_INTERVAL } from '../../execution/pollingInterval';
import { reviewQuery } from './reviewQuery';

/**
 * Statuses that aren't polled. Undefined stands for a review that failed to load: polling would make its error flicker.
 */
const UNPOLLED_STATUSES: readonly unknown[] = ['APROVADA', 'REPROVADA', 'CANCELADA', undefined];

/**
 * Loads a review and the execution submitted for it. A correction begins a new round; until its answers are loaded,
 * none are shown.
 */
export function useReview(id: string) {
  const review = useQuery({
    ...reviewQuery(id),
    enabled: useIsUserActive(),
    refetchOnMount: 'always',
    refetchInterval: ({ state }) =>
      UNPOLLED_STATUSES.includes(state.data?.status) ? false : POLLING_INTERVAL,
  });
  const { rodada, observacoes } = review.data ?? {};
  const buildRoundQuery = <Part>(resource: string, description: Schema<Part>, params?: object) => ({
    queryKey: [`execution-review-detail-${resource}`, id, rodada],
    queryFn: ({ signal }: { signal: AbortSignal }) =>
      responseData(
        ApiClient.get(`${apiPath`/execucoes/revisoes/${id}`}/${resource}`, { params, signal }),
        description,
      ),
    enabled: review.data !== undefined,
  });
  const structure = useQuery(buildRoundQuery('estrutura', executionStructure, { modo: 'relatorio' }));
  const media = useQuery(buildRoundQuery('midias', list(mediaItem)));

  const content = useMemo(
    () =>
      structure.data &&
      buildExecutionReport({
        sections: structure.data.sections,
        answers: structure.data.execution.respostas,
        media: media.data,
        isMediaLoading: media.isLoading,
        isMediaKnown: media.isSuccess,
        observations: observacoes,
        // the right to open a review includes its media
        canViewMedia: true,
      }),
    [structure.data, media.data, media.isLoading, media.isSuccess, observacoes],
  );
  return { review, submitted: { structure, media, content } };
}

/** The answers and media that the reviewer decides on. */
export type SubmittedExecution = ReturnType<typeof useReview>['submitted'];
