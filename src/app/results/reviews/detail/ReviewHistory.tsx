/*
 * Loads the timeline events of a review and passes them to the shared timeline, with loading,
 * error and retry. Polling keeps them current, and earlier events stay visible while those for a
 * changed key load.
 */
import { keepPreviousData, useQuery } from '@tanstack/react-query';
import { ApiClient } from '../../../../client/apiClient';
import { apiPath } from '../../../../client/apiPath';
import { errorText } from '../../../../client/errors';
import { executionEvent } from '../../../../client/records/executionEvents';
import { responseData } from '../../../../client/responses';
import type { ReviewRecord } from '../../../../form/records/reviewRecords';
import { list } from '../../../../text/data/schema';
import { useIsUserActive } from '../../../core/presence/useIsUserActive';
import { ExecutionHistoryTimeline } from '../../../core/timeline/execution/ExecutionHistoryTimeline';
import { getPollingInterval } from '../../execution/pollingInterval';

/** History of the reviewed execution, from the endpoint that reviewers may read. */
export function ReviewHistory({ review }: { review: ReviewRecord }) {
  const { id, status, rodada, revisor_usuario_id } = review;
  // Because placeholder data counts as success, isPending is true only when there is nothing to
  // show. Likewise, isLoadingError leaves out failed refetches of events already loaded, so a
  // failed poll doesn't replace the list with an error.
  const {
    data: events = [],
    isPending,
    isLoadingError,
    error,
    refetch,
  } = useQuery({
    // the key changes with each step of the review, as each adds an event
    queryKey: ['execution-review-timeline', id, status, rodada, revisor_usuario_id],
    // Passing the signal on lets the query library abort a request whose result is no longer
    // needed.
    queryFn: ({ signal }) =>
      responseData(
        ApiClient.get(apiPath`/execucoes/revisoes/${id}/timeline`, { signal }),
        list(executionEvent),
      ),
    placeholderData: keepPreviousData,
    enabled: useIsUserActive(),
    refetchInterval: ({ state }) => getPollingInterval(undefined, state),
  });
  return (
    <div data-testid="review-timeline-container">
      <ExecutionHistoryTimeline
        events={events}
        loading={isPending}
        error={isLoadingError ? errorText(error) : ''}
        onRetry={() => void refetch()}
      />
    </div>
  );
}
