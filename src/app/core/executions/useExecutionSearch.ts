import { parseExecutionNumberSearch } from '../../../text/executionNumberSearch';
import type { TextFilter } from '../grid/filters/filterDefinitions';
import type { GridFilters } from '../grid/filters/useGridFilters';
import { useDebouncedValue } from '../widgets/useDebouncedValue';

type Searched = { numero_execucao: TextFilter };

/**
 * What an address looks for. A number alone belongs where people see it: out of sight, it would spoil whatever they
 * look for next.
 */
export function readExecutionSearch(query: URLSearchParams) {
  const words = query.get('busca') ?? '';
  const number = query.get('numero_execucao') ?? '';
  return { search: words || number.replace(/^\d/, '#$&'), numero_execucao: words && number };
}

/**
 * The search of lists of executions, and of their reviews: words, the number of one, however people write it, or both.
 * The number may stand in the search field or in one of its own.
 */
export function useExecutionSearch(filters: GridFilters<Searched>) {
  const { search, values, change, changeSearch } = filters;
  const words = parseExecutionNumberSearch(search, values.numero_execucao);
  const [number, settleNumber] = useDebouncedValue(words.canonical);
  const [text, settleText] = useDebouncedValue(words.textSearch);

  function settle(general: string, executionNumber: string) {
    const settled = parseExecutionNumberSearch(general, executionNumber);
    settleNumber(settled.canonical);
    settleText(settled.textSearch);
  }

  const isTyping = number !== words.canonical || text !== words.textSearch;
  return {
    words,
    isTyping,
    /** What is typed can be looked for, and the typing has paused. */
    isSettled: !isTyping && !words.advancedError && !words.generalError,
    /** What a request is given. */
    params: { ...(number && { numero_execucao: number }), ...(text && { busca: text }) },
    searchNow(general: string) {
      changeSearch(general);
      settle(general, values.numero_execucao);
    },
    /** Looks for this number now, without waiting for a pause in the typing. */
    findNumber(executionNumber: string) {
      change({ numero_execucao: executionNumber });
      settle(search, executionNumber);
    },
    clear: () => settle('', ''),
  };
}

export type ExecutionSearch = ReturnType<typeof useExecutionSearch>;
