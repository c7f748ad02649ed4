import { useQuery } from '@tanstack/react-query';
import { useMemo } from 'react';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { responseData } from '../../../../client/responses';
import { executionStructure, mediaItem } from '../../../../form/records/executionRecords';
import { list, type Schema } from '../../../../text/data/schema';
import { useIsUserActive } from '../../../core/presence/useIsUserActive';
import { reportContent } from '../../answers/reportContent';
import { NEWS_LOOK } from '../../execution/followInterval';
import { reviewQuery } from './reviewQuery';

/** One that could not be loaded is left alone, too: its failure would go and come back with each look. */
const SETTLED: readonly unknown[] = ['APROVADA', 'REPROVADA', 'CANCELADA', undefined];

/**
 * A review and what was submitted for it. A correction that comes in begins a new round, and is read anew; until it is
 * there, nothing stands in for it.
 */
export function useReview(id: string) {
  const review = useQuery({
    ...reviewQuery(id),
    enabled: useIsUserActive(),
    refetchOnMount: 'always',
    refetchInterval: ({ state }) => (SETTLED.includes(state.data?.status) ? false : NEWS_LOOK),
  });
  const { rodada, observacoes } = review.data ?? {};
  const ofRound = <Part>(what: string, description: Schema<Part>, params?: object) => ({
    queryKey: [`execution-review-detail-${what}`, id, rodada],
    queryFn: ({ signal }: { signal: AbortSignal }) =>
      responseData(
        ApiClient.get(`${apiPath`/execucoes/revisoes/${id}`}/${what}`, { params, signal }),
        description,
      ),
    enabled: review.data !== undefined,
  });
  const structure = useQuery(ofRound('estrutura', executionStructure, { modo: 'relatorio' }));
  const media = useQuery(ofRound('midias', list(mediaItem)));

  const content = useMemo(
    () =>
      structure.data &&
      reportContent({
        sections: structure.data.sections,
        answers: structure.data.execution.respostas,
        media: media.data,
        isMediaLoading: media.isLoading,
        isMediaKnown: media.isSuccess,
        observations: observacoes,
        // whoever may open the review may load what belongs to it
        canViewMedia: true,
      }),
    [structure.data, media.data, media.isLoading, media.isSuccess, observacoes],
  );
  return { review, submitted: { structure, media, content } };
}

/** What a round is decided on. */
export type SubmittedWork = ReturnType<typeof useReview>['submitted'];
