/*
 * Renders the execution rows as a compact list of status groups. The rows are grouped first, then
 * the statuses in the URL and the length of the queue decide which groups are selected. A tap on a
 * status chip only changes the URL, and the next render derives the selection from it, so no
 * selection is kept here. Opening a row or a queue item is left to `opening`, while the queue page
 * is reached through the router.
 */
import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { pickStatusGroupSelection } from '../../../../form/executionLists/executionGroups';
import { useToday } from '../../../core/useToday';
import { useScrollRestoration } from '../../../core/widgets/lists/useScrollRestoration';
import type { RoutineListRow } from '../../data/rows/routineRows';
import { RoutineCompactList } from '../compact/RoutineCompactList';
import { getListViewStateKey } from '../PageState';
import { groupExecutionsByStatusAndOverdue } from '../routineGroups';
import type { ExecutionsTabProps } from './ExecutionsTab';

interface PhoneExecutionListProps extends ExecutionsTabProps {
  /** Rows of all statuses, as the chips also count those that aren't selected. */
  rows: RoutineListRow[];
}

export function PhoneExecutionList({ pageState, work, opening, rows }: PhoneExecutionListProps) {
  const { urlState, lists, words } = pageState;
  const { queueRows } = work;
  const navigate = useNavigate();
  const seen = useScrollRestoration(getListViewStateKey(pageState));
  const today = useToday();
  // The list gets these groups whole, but its visible ones must be selected and not empty: if
  // groups hold 3, 0 and 2 rows and the first two are selected, only the first is visible. `today`
  // is a dependency because being overdue depends on the date.
  const groups = useMemo(() => groupExecutionsByStatusAndOverdue(rows, today), [rows, today]);
  const selected = pickStatusGroupSelection(groups, urlState.filters.statuses, queueRows.length);
  return (
    <RoutineCompactList
      // renders the memoised cards again at midnight, when more may be overdue
      key={today}
      groups={groups}
      visibleGroups={groups.filter(({ status, items }) => items.length > 0 && selected.includes(status))}
      seen={seen}
      queueRows={queueRows}
      words={words}
      showAssignee={lists.scope === 'EQUIPE'}
      selectedStatuses={selected}
      onToggleStatus={(status) => urlState.changeFilters({ statuses: [status] })}
      onOpenItem={(row) => (row.acao_disponivel ? opening.performAction(row) : opening.open(row))}
      onOpenQueueItem={(id) => opening.openRunner(id, { offlineLocal: true, inspectLocalData: true })}
      onOpenQueue={() =>
        navigate(`/fila-de-envio?returnTo=${encodeURIComponent(urlState.path)}`, {
          state: { returnTo: urlState.path },
        })
      }
    />
  );
}
