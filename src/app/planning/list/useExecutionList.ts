/*
 * Joins the parts of the executions list into one state for the toolbar, the table and the view by
 * day. The address and the saved page give the initial filters, order and position; the filters
 * then drive the loading, and the loaded rows supply the options of the filter menus. In the other
 * direction, the current state is written back to the address.
 */
import { useMemo, useState } from 'react';
import { useLocation } from 'react-router';
import type { ScopeOffer } from '../../../form/records/planningRecords';
import { addNotesToFiltersTooLongForUrl } from '../../core/grid/address/filterUrlParams';
import { LINKED_LISTS } from '../../core/grid/address/linkedLists';
import { useInitialUrlParams } from '../../core/grid/address/useInitialUrlParams';
import { useSyncQueryToUrl } from '../../core/grid/address/useSyncQueryToUrl';
import { useGridColumns } from '../../core/grid/columns/useGridColumns';
import { usePortalWords } from '../../core/vocabulary/usePortalWords';
import { buildExecutionExport } from '../exports/executionExport';
import { buildExecutionColumns, DEFAULT_COLUMNS, NUMBER_COLUMN } from './columns/executionColumns';
import { useExecutionsByDay } from './days/useExecutionsByDay';
import { buildExecutionFilters } from './filters/executionFilters';
import {
  buildListUrlParams,
  getListUrlParamNames,
  parseListUrlParams,
  parseScrollPosition,
  removeScrollPosition,
} from './filters/listAddress';
import { useExecutionFilters } from './filters/useExecutionFilters';
import { findSavedTablePosition } from './savedPage';
import { useLoadFilteredExecutions } from './useLoadFilteredExecutions';

/** Name under which the user's columns and filters for this list are stored. */
export const LIST_SCREEN = LINKED_LISTS.executions;

/** State of the executions list: filters, rows, order, columns and position, as a table or `byDay`. */
export function useExecutionList(scopes: ScopeOffer, byDay: boolean) {
  const words = usePortalWords();
  // Built without options from rows, because the rows can only be requested once these filters
  // exist.
  const ownFilters = useMemo(() => buildExecutionFilters(words, scopes), [words, scopes]);
  const { params, changed } = useInitialUrlParams(LIST_SCREEN, getListUrlParamNames(ownFilters));
  const { key: step } = useLocation();
  // Read once, on the first render. Later the hook itself changes the address, and reading it
  // again would set the list back to an old state. If the parameters were changed on arrival, the
  // saved page isn't looked up.
  const [initial] = useState(() => ({
    list: parseListUrlParams(params, ownFilters),
    position: parseScrollPosition(params),
    page: changed ? null : findSavedTablePosition(removeScrollPosition(params), step),
  }));
  const filters = useExecutionFilters(ownFilters, initial.list);
  // Spreading a null page adds nothing, so the list then starts with the order alone.
  const list = useLoadFilteredExecutions(filters, { ...initial.page, sort: initial.list.sort });
  // The same filters again, now with the options found in the loaded rows, for the menus, the
  // address and the export.
  const definitions = addNotesToFiltersTooLongForUrl(
    buildExecutionFilters(words, scopes, list.options),
    filters.values,
  );
  // Null rows stand for the table view or for data that hasn't arrived.
  const days = useExecutionsByDay(byDay && list.query.data ? list.matching : null, initial.position);

  // Until the days are there, the day from the initial address is written back, as it would
  // otherwise vanish from the address while the rows load.
  const address = buildListUrlParams({
    definitions,
    values: filters.values,
    text: filters.words.textSearch,
    number: filters.words.canonical,
    sort: list.sort,
    day: days ? days.dayForAddress : initial.position.day,
  }).toString();
  useSyncQueryToUrl(address, filters.isSettled);

  const columns = useGridColumns({
    screen: LIST_SCREEN,
    columns: buildExecutionColumns(words),
    defaultKeys: DEFAULT_COLUMNS,
    legacyKeys: {
      columns: ['v3', 'v2', 'v1'].map((version) => `tovalin.execucoes.grid.columns.${version}`),
      widths: ['tovalin.execucoes.grid.widths.v1'],
    },
  });
  // no export until the rows match the filters, as the exported file lists both
  const isCurrent = list.query.data !== undefined && filters.isSettled && !list.isWaiting;
  const exported = buildExecutionExport({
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
    /** Scroll position of the table at the last visit, in pixels. */
    savedScroll: initial.page?.scroll ?? 0,
  };
}

export type ExecutionList = ReturnType<typeof useExecutionList>;
