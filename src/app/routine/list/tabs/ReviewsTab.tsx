/*
 * Shows the reviews that match search and filters, either on a map or in sections by status. The
 * state of the query comes first: as long as it calls for a placeholder, nothing else is rendered.
 * If loading failed but data is at hand, the list stays usable below an alert. Map and cards open
 * a review through the same function, which takes the address of this list along for the way back.
 */
import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { filterExecutions } from '../../../../form/executionLists/executionFilters';
import { sortExecutionsByCreation } from '../../../../form/executionLists/executionOrder';
import { searchExecutionRows } from '../../../../form/executionLists/executionSearch';
import type { ReviewRoutineRow } from '../../../../form/records/executionRecords';
import { phrase } from '../../../../text/words/agreement';
import { routineUrl } from '../../../core/routes/addresses/internalPaths';
import { pickFiltersForTab } from '../filters/tabFilters';
import { OutdatedListAlert } from '../notices/OutdatedListAlert';
import { TabLoadingOrFailure } from '../notices/TabLoadingOrFailure';
import { getListTabPlaceholder } from '../notices/tabPlaceholder';
import type { PageState } from '../PageState';
import { RoutineMap } from '../RoutineMap';
import { groupReviewsByStatus } from '../routineGroups';
import { toReviewMapItems } from '../routineMapItems';
import { ReviewCard } from '../sections/ReviewCard';
import { StatusSections } from '../sections/StatusSections';
import { EmptyTabCard } from './EmptyTabCard';

/**
 * One shared array, since a new `[]` on each render would count as changed data and defeat the
 * memo below while nothing is loaded.
 */
const NO_ROWS: ReviewRoutineRow[] = [];

export function ReviewsTab({ pageState }: { pageState: PageState }) {
  const { urlState, lists, words, search, retryActions } = pageState;
  const { reviews } = lists;
  const { data = NO_ROWS } = reviews;
  const { filters, sort } = urlState;
  const navigate = useNavigate();

  // Sorting comes last, so it only has to order the rows that search and filters leave.
  const rows = useMemo(() => {
    const found = data.filter(searchExecutionRows(search));
    return sortExecutionsByCreation(filterExecutions(found, pickFiltersForTab(filters, 'revisoes')), sort);
  }, [data, search, filters, sort]);
  // Judged by the groups and not by `rows.length`, so that the empty card also appears if the
  // grouping places none of the rows. With no groups at all, `every` is true as well.
  const isEmpty = groupReviewsByStatus(rows).every(({ items }) => items.length === 0);

  // `returnTo` is an address with its own query, so it must be encoded, or its `&` would split it
  // into parameters of the review page. The same address also travels unencoded in the history
  // state.
  function open({ id }: ReviewRoutineRow) {
    const returnTo = routineUrl('revisoes', urlState.view, urlState.query);
    navigate(`/execucoes/revisoes/${encodeURIComponent(id)}?returnTo=${encodeURIComponent(returnTo)}`, {
      state: { returnTo },
    });
  }

  // This early return has to stay below the hooks, as React needs the same hooks in the same order
  // on each render.
  const placeholder = getListTabPlaceholder(reviews);
  if (placeholder) {
    return (
      <TabLoadingOrFailure
        placeholder={placeholder}
        loadingLabel={`Carregando ${words.Reviews}`}
        failureText={`Não foi possível carregar ${phrase('suas', words.reviews)}.`}
        onRetryList={retryActions.reloadLists}
        onRetryPhone={retryActions.reloadLocalWork}
      />
    );
  }
  return (
    <>
      {reviews.isError && reviews.data && <OutdatedListAlert onRetry={retryActions.reloadLists} />}
      {urlState.view === 'mapa' ? (
        <RoutineMap
          pageState={pageState}
          items={toReviewMapItems(rows, words, open)}
          isRefreshing={reviews.isFetching}
        />
      ) : isEmpty ? (
        <EmptyTabCard
          testId="routine-reviews-empty-state"
          title={`${phrase('Nenhuma', words.review)} disponível neste momento.`}
          text={`Não há ${words.reviews} aguardando análise para o filtro atual.`}
        />
      ) : (
        <StatusSections
          kind="review-routine"
          pageState={pageState}
          rows={rows}
          group={groupReviewsByStatus}
          renderCard={(row) => <ReviewCard row={row} words={words} onOpen={open} />}
        />
      )}
    </>
  );
}
