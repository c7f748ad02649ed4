import { useCallback, useState } from 'react';
import { parseExecutionNumberSearch } from '../../../../text/executionNumberSearch';
import {
  type FilterDefinitions,
  filterParams,
  periodError,
} from '../../../core/grid/filters/filterDefinitions';
import { useGridFilters } from '../../../core/grid/filters/useGridFilters';
import { useDebouncedValue } from '../../../core/widgets/useDebouncedValue';
import type { PlanningWords } from '../../planningWords';
import type { ScopeOffer } from '../scopes';
import { type ExecutionFilterValues, executionFilters, PERIODS } from './executionFilters';
import type { ListAddress } from './listAddress';

/** What the server finds, by the names that it gives it; the other filters are applied to its answer. */
const ASKED = {
  escopo: 'escopo',
  designado: 'usuario_id',
  executor: 'executor_real_id',
  responsavel_alvo: 'responsavel_alvo_usuario_id',
  criacao_de: 'criacao_de',
  criacao_ate: 'criacao_ate',
  data_programada_de: 'data_programada_de',
  data_programada_ate: 'data_programada_ate',
  conclusao_de: 'conclusao_de',
  conclusao_ate: 'conclusao_ate',
};

function listParams(filters: FilterDefinitions, values: ExecutionFilterValues, number: string, text: string) {
  const chosen = filterParams(filters, values);
  const params: Record<string, string> = { projecao: 'GRID' };
  if (number) params.numero_execucao = number;
  if (text) params.busca = text;
  for (const [name, param] of Object.entries(ASKED)) if (chosen[name]) params[param] = chosen[name];
  return params;
}

/** The filters of the list, and what the server is asked: nothing new while somebody types or has mistyped. */
export function useExecutionFilters(words: PlanningWords, scopes: ScopeOffer, start: ListAddress) {
  const definitions = executionFilters(words, scopes);
  const filters = useGridFilters(definitions, start.values, start.search);
  const { values } = filters;
  const search = parseExecutionNumberSearch(filters.search, values.numero_execucao);
  const [number, settleNumber] = useDebouncedValue(search.canonical);
  const [text, settleText] = useDebouncedValue(search.textSearch);

  function settle(general: string, executionNumber: string) {
    const settled = parseExecutionNumberSearch(general, executionNumber);
    settleNumber(settled.canonical);
    settleText(settled.textSearch);
  }

  function searchNow(general: string) {
    filters.changeSearch(general);
    settle(general, values.numero_execucao);
  }

  const { change: changeFilters } = filters;
  const change = useCallback(
    (changed: Partial<ExecutionFilterValues>) => {
      // among one's own there is nobody else to choose
      changeFilters(changed.escopo === 'PROPRIAS' ? { ...changed, designado: '' } : changed);
    },
    [changeFilters],
  );

  const periodErrors = PERIODS.map((name) => periodError(definitions[name], values[name]));
  const isTyping = number !== search.canonical || text !== search.textSearch;
  const mistakes = [search.advancedError, ...periodErrors].filter(Boolean);
  const isMistyped = search.generalError !== '' || mistakes.length > 0;

  const [asked, setAsked] = useState<Record<string, string> | null>(null);
  const isSettled = !isTyping && !isMistyped;
  const wanted = isSettled ? listParams(definitions, values, number, text) : asked;
  if (JSON.stringify(wanted) !== JSON.stringify(asked)) setAsked(wanted);

  return {
    ...filters,
    words: search,
    number,
    change,
    searchNow,
    /** Looks for this number now, without waiting for a pause in the typing. */
    findNumber(executionNumber: string) {
      filters.change({ numero_execucao: executionNumber });
      settle(filters.search, executionNumber);
    },
    reset() {
      filters.reset();
      settle('', '');
    },
    /** What is wrong in the drawer, which may be closed by now: until it is mended, no filter finds anything new. */
    mistakes,
    isTyping,
    isSettled,
    /** Null until there has been something to ask. */
    asked,
  };
}

export type ExecutionFiltering = ReturnType<typeof useExecutionFilters>;
