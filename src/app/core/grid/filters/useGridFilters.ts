import { useCallback, useState } from 'react';
import { withPlainSpaces } from '../../../../text/foldText';
import { useDebouncedValue } from '../../widgets/useDebouncedValue';
import type { GridPdfFilter } from '../pdf/gridPdfLayout';
import {
  buildFilterRequestParams,
  countActiveFilters,
  type FilterDefinitions,
  type FilterValues,
  initialFilterValues,
  listFilterErrors,
  listFiltersForReport,
} from './filterDefinitions';
import { useLastValidValue } from './useLastValidValue';

/** Debounce in milliseconds: long enough to finish a word, short enough not to be noticed. */
const SEARCH_DEBOUNCE = 400;

export interface GridFilters<Definitions extends FilterDefinitions = FilterDefinitions> {
  definitions: Definitions;
  values: FilterValues<Definitions>;
  /** A stable function, so that memoised fields don't re-render. */
  change(changed: Partial<FilterValues<Definitions>>): void;
  /** The text of the search field, as it is typed. */
  search: string;
  changeSearch(text: string): void;
  /** Searches at once, without debounce. */
  searchNow(text: string): void;
  /** Resets the filters to their initial values, and clears the search. */
  reset(): void;
  activeCount: number;
  /**
   * Errors in the filters, also shown while the drawer is closed. Until they are corrected, the last valid filters
   * apply.
   */
  mistakes: string[];
  /** Request parameters, with the debounced search text. */
  params: Record<string, string>;
  /** Whether `params` don't contain the typed search yet. */
  isTyping: boolean;
  /** Labels and values of the filters, for reports. */
  summary: GridPdfFilter[];
}

interface InitialFilters<Definitions extends FilterDefinitions> {
  /** Initial values that differ from the filters' own, e.g. from the URL. */
  values?: Partial<FilterValues<Definitions>>;
  search?: string;
  /** Name of the request parameter for the search text. */
  searchParam?: string;
}

export function useGridFilters<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  initial: InitialFilters<Definitions> = {},
): GridFilters<Definitions> {
  const { searchParam = 'busca' } = initial;
  const [values, setValues] = useState(() => ({ ...initialFilterValues(definitions), ...initial.values }));
  const [search, setSearch] = useState(initial.search ?? '');
  const [settledSearch, settleSearch] = useDebouncedValue(search.trim(), SEARCH_DEBOUNCE);

  const change = useCallback(
    (changed: Partial<FilterValues<Definitions>>) => setValues((current) => ({ ...current, ...changed })),
    [],
  );

  function searchNow(text: string) {
    setSearch(text);
    settleSearch(text.trim());
  }

  const mistakes = listFilterErrors(definitions, values);
  const requestParams = useLastValidValue(
    buildFilterRequestParams(definitions, values),
    mistakes.length === 0,
  );
  return {
    definitions,
    values,
    change,
    search,
    changeSearch: (text) => setSearch(withPlainSpaces(text)),
    searchNow,
    reset() {
      setValues(initialFilterValues(definitions));
      searchNow('');
    },
    activeCount: countActiveFilters(definitions, values) + Number(search.trim() !== ''),
    mistakes,
    params: { ...(settledSearch && { [searchParam]: settledSearch }), ...requestParams },
    isTyping: search.trim() !== settledSearch,
    summary: [{ label: 'Busca', value: search.trim() }, ...listFiltersForReport(definitions, values)],
  };
}
