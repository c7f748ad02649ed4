import { useMemo, useState } from 'react';
import { useLocation } from 'react-router';
import type { ScopeOffer } from '../../../form/records/planningRecords';
import { withUrlLimitNotes } from '../../core/grid/address/filterUrlParams';
import { LINKED_LISTS } from '../../core/grid/address/linkedLists';
import { useInitialUrlParams } from '../../core/grid/address/useInitialUrlParams';
import { useSyncUrlQuery } from '../../core/grid/address/useSyncUrlQuery';
import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { executionExport } from '../exports/executionExport';
import { DEFAULT_COLUMNS, executionColumns, NUMBER_COLUMN } from './columns/executionColumns';
import { useDayList } from './days/useDayList';
import {
  listAddressKeys,
  readLeftPosition,
  readListAddress,
  withoutPosition,
  writeListAddress,
} from './filters/listAddress';
import { executionFilters } from './filters/plannerFilters';
import { useExecutionFilters } from './filters/useExecutionFilters';
import { pageLeftAt } from './leftPage';
import { useExecutionRows } from './useExecutionRows';

/** The name under which the arrangement of the list is kept. */
export const LIST_SCREEN = LINKED_LISTS.executions;

/** The executions as one user has filtered, sorted and arranged them, as a table or by day. */
export function useExecutionList(scopes: ScopeOffer, byDay: boolean) {
  const words = usePortalWords();
  const ownFilters = useMemo(() => executionFilters(words, scopes), [words, scopes]);
  const { params, changed } = useInitialUrlParams(LIST_SCREEN, listAddressKeys(ownFilters));
  const { key: step } = useLocation();
  const [arrival] = useState(() => ({
    list: readListAddress(params, ownFilters),
    position: readLeftPosition(params),
    page: changed ? null : pageLeftAt(withoutPosition(params), step),
  }));
  const filters = useExecutionFilters(ownFilters, arrival.list);
  const list = useExecutionRows(filters, { ...arrival.page, sort: arrival.list.sort });
  const definitions = withUrlLimitNotes(executionFilters(words, scopes, list.options), filters.values);
  const days = useDayList(byDay && list.query.data ? list.matching : null, arrival.position);

  const address = writeListAddress({
    definitions,
    values: filters.values,
    text: filters.words.textSearch,
    number: filters.words.canonical,
    sort: list.sort,
    day: days ? days.otherDay : arrival.position.day,
  }).toString();
  useSyncUrlQuery(address, filters.isSettled);

  const columns = useGridColumns({
    screen: LIST_SCREEN,
    columns: executionColumns(words),
    defaultKeys: DEFAULT_COLUMNS,
    legacyKeys: {
      columns: ['v3', 'v2', 'v1'].map((version) => `tovalin.execucoes.grid.columns.${version}`),
      widths: ['tovalin.execucoes.grid.widths.v1'],
    },
  });
  // a file says by what its rows were found
  const isCurrent = list.query.data !== undefined && filters.isSettled && !list.isWaiting;
  const exported = executionExport({
    title: words.Executions,
    columns: [NUMBER_COLUMN, ...columns.visible],
    rows: isCurrent ? list.matching : undefined,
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
    /** How far down the table was when somebody left it, in pixels. */
    leftScroll: arrival.page?.scroll ?? 0,
  };
}

export type ExecutionList = ReturnType<typeof useExecutionList>;
