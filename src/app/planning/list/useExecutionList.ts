import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import { executionExport } from '../exports/executionExport';
import { usePlanningWords } from '../planningWords';
import { DEFAULT_COLUMNS, executionColumns, NUMBER_COLUMN } from './columns/executionColumns';
import { useDayList } from './days/useDayList';
import { executionFilters } from './filters/executionFilters';
import { useExecutionFilters } from './filters/useExecutionFilters';
import type { ScopeOffer } from './scopes';
import { LIST_SCREEN, useArrival } from './useArrival';
import { useExecutionRows } from './useExecutionRows';
import { useListAddress } from './useListAddress';

/** The executions as one user has filtered, sorted and arranged them, as a table or by day. */
export function useExecutionList(scopes: ScopeOffer, byDay: boolean) {
  const words = usePlanningWords();
  const arrival = useArrival(scopes);
  const filters = useExecutionFilters(words, scopes, arrival.list);
  const list = useExecutionRows(filters, arrival);
  const days = useDayList(byDay && list.query.data ? list.matching : null, arrival.position);
  const address = useListAddress(filters, list.sort, days ? days.otherDay : arrival.position.day);
  const columns = useGridColumns({
    screen: LIST_SCREEN,
    columns: executionColumns(words),
    defaultKeys: DEFAULT_COLUMNS,
    legacyKeys: {
      columns: ['v3', 'v2', 'v1'].map((version) => `tovalin.execucoes.grid.columns.${version}`),
      widths: ['tovalin.execucoes.grid.widths.v1'],
    },
  });
  const definitions = executionFilters(words, scopes, list.options);
  // a file says by what its rows were found
  const isAnswered = list.query.data !== undefined && filters.isSettled && !list.isWaiting;
  const exported = executionExport({
    title: words.Executions,
    columns: [NUMBER_COLUMN, ...columns.visible],
    rows: isAnswered ? list.matching : undefined,
    filters,
    definitions,
  });
  return {
    words,
    filters,
    definitions,
    list,
    days: byDay ? days : null,
    address,
    columns,
    exported,
    arrival,
  };
}

export type ExecutionList = ReturnType<typeof useExecutionList>;
