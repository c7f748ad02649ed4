import { skipToken, useQuery } from '@tanstack/react-query';
import { useReducer, useState } from 'react';
import { ApiClient } from '../../../client/apiClient';
import { type TargetFilterOptions, targetFilterOptions } from '../../../client/records/target';
import { type TargetChoice, targetChoice } from '../../../client/records/targetChoice';
import { responseData } from '../../../client/responses';
import { codeAndNameOrDash } from '../../../text/cells';
import { list } from '../../../text/data/schema';
import { cacheKeys } from '../../core/cacheKeys';
import { useGridFilters } from '../../core/grid/filters/useGridFilters';
import type { RowSelection } from '../../core/grid/table/useRowSelection';
import { useAuth } from '../../core/session/authContext';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { targetQueryKeys } from '../../targets/targetQueries';
import type { TargetSelectionSource } from './offered/selectionSource';
import { useSelectableTargets } from './offered/useSelectableTargets';
import { buildTargetFilters, restoreStoredFilters } from './selectionFilters';
import {
  countSelectedTargets,
  createTargetSelection,
  type FilteredTargetSelection,
  isTargetSelected,
  targetSelectionReducer,
} from './selectionState';
import { getUnavailabilityReason, isTargetSelectable } from './targetChoice';

export interface TargetSelectionStart {
  isSingle: boolean;
  source: TargetSelectionSource;
  selected: TargetChoice[];
  /** The stored filter, if all of its results are selected. */
  capture?: FilteredTargetSelection | null;
}

/** State of the open dialog: filters, listed targets and selection. */
export function useTargetSelection(start: TargetSelectionStart, words: PortalWords) {
  const { isSingle, source, capture } = start;
  const [selection, change] = useReducer(targetSelectionReducer, null, () =>
    createTargetSelection(isSingle, start.selected, capture),
  );
  const [showsUnavailable, setShowsUnavailable] = useState(false);
  const [showsSelected, setShowsSelected] = useState(false);

  /** Filter options from the server. The filters need them, as choosing all options is the same as no filter. */
  const [options, setOptions] = useState<TargetFilterOptions | null>(null);
  const definitions = buildTargetFilters(words, source.type, options);
  const filters = useGridFilters(definitions, {
    values: capture ? restoreStoredFilters(definitions, capture.filters) : {},
    search: String(capture?.filters.busca ?? ''),
  });
  const { findTarget, isReading } = useSelectedTargets(selection.ids, selection.known);
  const chosen = selection.ids.flatMap((id) => findTarget(id) ?? []).filter(isTargetSelectable);
  const list = useSelectableTargets({
    source,
    filters,
    showsUnavailable,
    only: showsSelected ? chosen : null,
  });
  const targetOptions = useTargetFilterOptions(source.type === 'FORM_APPLICATION');
  const offered = list.filterOptions ?? targetOptions;
  if (offered && offered !== options) setOptions(offered);

  function showUnavailable(isShown: boolean) {
    setShowsUnavailable(isShown);
    if (!isShown) change({ type: 'unavailableHidden' });
  }

  /** Whether the list doesn't show the results of the typed search yet. */
  const isOutdated = list.isWaiting || filters.isTyping;
  function toggle(...targets: TargetChoice[]) {
    // users who type a code and press the first row at once mean the row that will appear there
    if (!isOutdated) change({ type: 'toggled', targets });
    // otherwise they would confirm the former choice
    else if (isSingle) change({ type: 'cleared' });
  }
  const page = (list.rows ?? []).filter(isTargetSelectable);
  const isPageSelected = page.length > 0 && page.every(({ id }) => isTargetSelected(selection, id));
  const pageLabel = isPageSelected ? 'Desmarcar página atual' : 'Selecionar página atual';
  const rows: RowSelection<TargetChoice> = {
    isSingle,
    ids: selection.ids,
    labelOf: ({ codigo_externo, nome }) => codeAndNameOrDash(codigo_externo, nome),
    pageLabel,
    pageHint: () => pageLabel,
    refusalOf: getUnavailabilityReason,
    has: ({ id }) => isTargetSelected(selection, id),
    toggle: (target) => toggle(target),
    togglePage: (targets) => toggle(...targets),
    clear: () => change({ type: 'cleared' }),
  };

  return {
    source,
    selection,
    change,
    count: countSelectedTargets(selection),
    chosen,
    /** Whether some selected targets are still loading. */
    isReading,
    rows,
    list,
    isOutdated,
    showsUnavailable,
    showUnavailable,
    showsSelected,
    showSelected(isShown: boolean) {
      setShowsSelected(isShown);
      list.showPage(0);
    },
    filters: {
      ...filters,
      activeCount: filters.activeCount + Number(showsUnavailable) + Number(showsSelected),
      reset() {
        filters.reset();
        showUnavailable(false);
      },
    },
  };
}

export type TargetSelection = ReturnType<typeof useTargetSelection>;

/** Loads selected targets that weren't on any page yet: selecting all results only returns their ids. */
function useSelectedTargets(ids: string[], known: Record<string, TargetChoice>) {
  const user = useAuth().session?.user;
  const unknown = ids.filter((id) => !known[id]);
  const { data, isPending } = useQuery({
    queryKey: [...cacheKeys.planningChoices, 'targets', user?.id, user?.empresa_id, 'por-ids', unknown],
    queryFn:
      unknown.length > 0
        ? ({ signal }) =>
            responseData(ApiClient.post('/alvos/por-ids', { ids: unknown }, { signal }), list(targetChoice))
        : skipToken,
  });
  return {
    findTarget: (id: string) => known[id] ?? data?.find((target) => target.id === id),
    isReading: unknown.length > 0 && isPending,
  };
}

/** Filter options for applying a form to targets. For new executions, the server sends them with the targets. */
function useTargetFilterOptions(isNeeded: boolean) {
  const { filterOptions } = targetQueryKeys(useAuth().session?.user);
  const { data } = useQuery({
    queryKey: filterOptions,
    queryFn: ({ signal }) =>
      responseData(ApiClient.get('/alvos/filter-options', { signal }), targetFilterOptions),
    enabled: isNeeded,
  });
  return data;
}
