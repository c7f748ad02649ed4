import { useMemo } from 'react';
import { useLocation } from 'react-router';
import type { ExecutionListFilters } from '../../../form/executionLists/executionFilters';
import type { ExecutionSort } from '../../../form/executionLists/executionOrder';
import {
  readExecutionListFilters,
  writeExecutionListFilters,
} from '../../../form/executionLists/filterAddress';
import {
  type RoutineScope,
  type RoutineTab,
  type RoutineView,
  resolveRoutineSort,
  resolveRoutineTab,
  resolveRoutineView,
} from '../../../form/executionLists/routineParameters';
import { usePageSearchParams } from '../../core/routes/usePageSearchParams';
import type { RoutineAccount } from '../data/useRoutineAccount';

interface UrlStateChanges {
  tab?: RoutineTab;
  view?: RoutineView;
  /** Null removes the scope from the URL. */
  escopo?: RoutineScope | null;
  sort?: ExecutionSort;
}

/** Keeps tab, view, scope, sorting and filters in the URL. Changes add no history entry, so "back" leaves the page. */
export function useRoutineUrlState({ maySeeExecutions, maySeeReviews }: RoutineAccount) {
  const { pathname, search } = useLocation();
  const [query, replaceQuery] = usePageSearchParams();
  const filters = useMemo(() => readExecutionListFilters(new URLSearchParams(search)), [search]);

  return {
    /** URL of the page with its present filters, to return to. */
    path: pathname + search,
    query,
    tab: resolveRoutineTab(query.get('tab'), maySeeExecutions, maySeeReviews),
    view: resolveRoutineView(query.get('view')),
    sort: resolveRoutineSort(query.get('sort')),
    requestedScope: query.get('escopo'),
    filters,
    change(changes: UrlStateChanges) {
      replaceQuery((current) => {
        for (const [name, value] of Object.entries(changes)) {
          if (value === null) current.delete(name);
          else current.set(name, value);
        }
        return current;
      });
    },
    changeFilters(changes: Partial<ExecutionListFilters>) {
      replaceQuery(
        (current) => writeExecutionListFilters(current, { ...readExecutionListFilters(current), ...changes }),
        // updates the URL at once, so that a quick second tap builds on it
        { flushSync: true },
      );
    },
  };
}

export type RoutineUrlState = ReturnType<typeof useRoutineUrlState>;
