import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { filterExecutions } from '../../../../form/executionLists/executionFilters';
import { sortExecutionsByCreation } from '../../../../form/executionLists/executionOrder';
import { searchExecutionRows } from '../../../../form/executionLists/executionSearch';
import type { ReviewRoutineRow } from '../../../../form/records/executionRecords';
import { phrase } from '../../../../text/words/agreement';
import { routineUrl } from '../../../core/routes/addresses/internalPaths';
import { filtersOfTab } from '../filters/tabFilters';
import { KeptRowsNotice } from '../notices/KeptRowsNotice';
import { ObstacleView } from '../notices/ObstacleView';
import { listObstacle } from '../notices/obstacle';
import { RoutineMap } from '../RoutineMap';
import { groupReviews } from '../routineGroups';
import { reviewMapItems } from '../routineMapItems';
import { ReviewCard } from '../sections/ReviewCard';
import { StatusSections } from '../sections/StatusSections';
import type { Visit } from '../Visit';
import { EmptyTab } from './EmptyTab';

const NO_ROWS: ReviewRoutineRow[] = [];

/** Tab with the reviews that wait for the user. */
export function ReviewsTab({ visit }: { visit: Visit }) {
  const { address, lists, words, search, readAgain } = visit;
  const { reviews } = lists;
  const { data = NO_ROWS } = reviews;
  const { filters, sort } = address;
  const navigate = useNavigate();

  const rows = useMemo(() => {
    const found = data.filter(searchExecutionRows(search));
    return sortExecutionsByCreation(filterExecutions(found, filtersOfTab(filters, 'revisoes')), sort);
  }, [data, search, filters, sort]);
  const isEmpty = groupReviews(rows).every(({ items }) => items.length === 0);

  function open({ id }: ReviewRoutineRow) {
    const returnTo = routineUrl('revisoes', address.view, address.query);
    navigate(`/execucoes/revisoes/${encodeURIComponent(id)}?returnTo=${encodeURIComponent(returnTo)}`, {
      state: { returnTo },
    });
  }

  const obstacle = listObstacle(reviews);
  if (obstacle) {
    return (
      <ObstacleView
        obstacle={obstacle}
        loadingLabel={`Carregando ${words.Reviews}`}
        failureText={`Não foi possível carregar ${phrase('suas', words.reviews)}.`}
        onRetryList={readAgain.lists}
        onRetryPhone={readAgain.phone}
      />
    );
  }
  return (
    <>
      {reviews.isError && reviews.data && <KeptRowsNotice onRetry={readAgain.lists} />}
      {address.view === 'mapa' ? (
        <RoutineMap
          visit={visit}
          items={reviewMapItems(rows, words, open)}
          isRefreshing={reviews.isFetching}
        />
      ) : isEmpty ? (
        <EmptyTab
          testId="routine-reviews-empty-state"
          title={`${phrase('Nenhuma', words.review)} disponível neste momento.`}
          text={`Não há ${words.reviews} aguardando análise para o filtro atual.`}
        />
      ) : (
        <StatusSections
          kind="review-routine"
          visit={visit}
          rows={rows}
          group={groupReviews}
          renderCard={(row) => <ReviewCard row={row} words={words} onOpen={open} />}
        />
      )}
    </>
  );
}
