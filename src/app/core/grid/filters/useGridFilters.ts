import { useCallback, useState } from 'react';
import { useDebouncedValue } from '../../widgets/useDebouncedValue';
import type { GridPdfFilter } from '../pdf/gridPdfLayout';
import {
  activeFilterCount,
  type FilterDefinitions,
  type FilterValues,
  filterMistakes,
  filterParams,
  filterSummary,
  initialFilterValues,
} from './filterDefinitions';
import { useLastSettled } from './useLastSettled';

/** Long enough to finish a word, short enough not to be noticed. */
const SEARCH_PAUSE = 400;

export interface GridFilters<Definitions extends FilterDefinitions = FilterDefinitions> {
  definitions: Definitions;
  values: FilterValues<Definitions>;
  /** Always the same function, so that fields need not be drawn again for it. */
  change(changed: Partial<FilterValues<Definitions>>): void;
  /** The text of the search field, as it is typed. */
  search: string;
  changeSearch(text: string): void;
  /** Looks for this text now, without waiting for a pause in the typing. */
  searchNow(text: string): void;
  /** Puts everything back to what the list opens with, the search too. */
  reset(): void;
  activeCount: number;
  /** What is wrong in the drawer, which may be closed by now: until it is mended, no filter finds anything new. */
  mistakes: string[];
  /** What a request is given, with the search once its typing has paused. */
  params: Record<string, string>;
  /** For reports. */
  summary: GridPdfFilter[];
}

interface FiltersStart<Definitions extends FilterDefinitions> {
  /** What differs at first from the filters' own beginnings, such as a status from the address. */
  values?: Partial<FilterValues<Definitions>>;
  search?: string;
  /** What the endpoint calls the search. */
  searchParam?: string;
}

export function useGridFilters<Definitions extends FilterDefinitions>(
  definitions: Definitions,
  start: FiltersStart<Definitions> = {},
): GridFilters<Definitions> {
  const { searchParam = 'busca' } = start;
  const [values, setValues] = useState(() => ({ ...initialFilterValues(definitions), ...start.values }));
  const [search, setSearch] = useState(start.search ?? '');
  const [settledSearch, settleSearch] = useDebouncedValue(search.trim(), SEARCH_PAUSE);

  const change = useCallback(
    (changed: Partial<FilterValues<Definitions>>) => setValues((current) => ({ ...current, ...changed })),
    [],
  );

  function searchNow(text: string) {
    setSearch(text);
    settleSearch(text.trim());
  }

  const mistakes = filterMistakes(definitions, values);
  const asked = useLastSettled(filterParams(definitions, values), mistakes.length === 0);
  return {
    definitions,
    values,
    change,
    search,
    changeSearch: setSearch,
    searchNow,
    reset() {
      setValues(initialFilterValues(definitions));
      searchNow('');
    },
    activeCount: activeFilterCount(definitions, values) + Number(search.trim() !== ''),
    mistakes,
    params: { ...(settledSearch && { [searchParam]: settledSearch }), ...asked },
    summary: [{ label: 'Busca', value: search.trim() }, ...filterSummary(definitions, values)],
  };
}
