/*
 * Shows the phone's execution groups, with the selection read from the address instead of local
 * state. Rows flow through the grouping into the compact list, and its callbacks lead back to
 * `address`, `opening` or the router. A tap on a row carries out its action if one is available
 * and merely opens it otherwise.
 */
import { useMemo } from 'react';
import { useNavigate } from 'react-router';
import { pickStatusGroupSelection } from '../../../../form/executionLists/executionGroups';
import { useToday } from '../../../core/useToday';
import { useScrollRestoration } from '../../../core/widgets/lists/useScrollRestoration';
import type { RoutineListRow } from '../../data/rows/routineRows';
import { RoutineCompactList } from '../compact/RoutineCompactList';
import { groupForPhone } from '../routineGroups';
import { listName } from '../Visit';
import type { ExecutionsTabProps } from './ExecutionsTab';

interface PhoneExecutionsProps extends ExecutionsTabProps {
  /** Rows of all statuses, as the chips also count those that aren't selected. */
  rows: RoutineListRow[];
}

export function PhoneExecutions({ visit, work, opening, rows }: PhoneExecutionsProps) {
  const { address, lists, words } = visit;
  const { queueRows } = work;
  const navigate = useNavigate();
  const seen = useScrollRestoration(listName(visit));
  const today = useToday();
  // Memoised so that the groups keep their identity until the rows or the date change, which
  // spares the memoised cards a render.
  const groups = useMemo(() => groupForPhone(rows, today), [rows, today]);
  // Derived on each render, so that it can't drift from the address. A tapped chip passes a list
  // of one status, which replaces the chosen statuses instead of adding to them.
  const selected = pickStatusGroupSelection(groups, address.filters.statuses, queueRows.length);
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
      onToggleStatus={(status) => address.changeFilters({ statuses: [status] })}
      onOpenItem={(row) => (row.acao_disponivel ? opening.act(row) : opening.open(row))}
      onOpenQueueItem={(id) => opening.openRunner(id, { offlineLocal: true, inspectLocalData: true })}
      onOpenQueue={() =>
        navigate(`/fila-de-envio?returnTo=${encodeURIComponent(address.path)}`, {
          state: { returnTo: address.path },
        })
      }
    />
  );
}
