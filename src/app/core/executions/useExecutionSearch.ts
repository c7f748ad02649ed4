import { parseExecutionNumberSearch } from '../../../text/executionNumberSearch';
import type { TextFilter } from '../grid/filters/filterDefinitions';
import type { GridFilters } from '../grid/filters/useGridFilters';
import { useDebouncedValue } from '../widgets/useDebouncedValue';

type Searched = { numero_execucao: TextFilter };

/**
 * Reads the search from the page's URL. An execution number without a text goes into the search field: its own field is
 * in the filter drawer, where the user might overlook it.
 */
export function parseExecutionSearchParams(query: URLSearchParams) {
  const words = query.get('busca') ?? '';
  const number = query.get('numero_execucao') ?? '';
  return { search: words || number.replace(/^\d/, '#$&'), numero_execucao: words && number };
}

/**
 * Debounced search for executions and reviews by text, execution number or both. The number may be typed in the search
 * field or in its own field.
 */
export function useExecutionSearch(filters: GridFilters<Searched>) {
  const { search, values, change, changeSearch } = filters;
  const words = parseExecutionNumberSearch(search, values.numero_execucao);
  const [number, settleNumber] = useDebouncedValue(words.canonical);
  const [text, settleText] = useDebouncedValue(words.textSearch);

  function searchWithoutDelay(general: string, executionNumber: string) {
    const settled = parseExecutionNumberSearch(general, executionNumber);
    settleNumber(settled.canonical);
    settleText(settled.textSearch);
  }

  const isTyping = number !== words.canonical || text !== words.textSearch;
  return {
    words,
    isTyping,
    /** Whether the typed search is valid and the debounce has ended. */
    isSettled: !isTyping && !words.advancedError && !words.generalError,
    params: { ...(number && { numero_execucao: number }), ...(text && { busca: text }) },
    searchNow(general: string) {
      changeSearch(general);
      searchWithoutDelay(general, values.numero_execucao);
    },
    /** Searches for this number at once, without debounce. */
    searchNumberNow(executionNumber: string) {
      change({ numero_execucao: executionNumber });
      searchWithoutDelay(search, executionNumber);
    },
    clear: () => searchWithoutDelay('', ''),
  };
}

export type ExecutionSearch = ReturnType<typeof useExecutionSearch>;
