/** Stores filters, order and position of the list in the page's address, so that it can be shared and restored. */
import { isIsoDate } from '../../../../text/time/dates';
import { parseExecutionSearchParams } from '../../../core/executions/useExecutionSearch';
import {
  buildFilterUrlParams,
  listFilterUrlParams,
  parseFilterUrlParams,
} from '../../../core/grid/address/filterUrlParams';
import type { GridSort } from '../../../core/grid/lists/gridList';
import type { SeenRow } from '../../../core/widgets/lists/useScrollRestoration';
import { isExecutionSortKey, NEWEST_FIRST } from '../columns/sortExecutions';
import type { ExecutionFilters, ExecutionFilterValues } from './executionFilters';

/** Address parameters for the scroll position when an execution was opened. */
const POSITION_KEYS = ['rolagem_mobile', 'execucao_mobile', 'posicao_mobile'];

/** Address parameters that are dropped when another user or Portal opens the list. */
export const getListUrlParamNames = (definitions: ExecutionFilters) => [
  'busca',
  ...listFilterUrlParams(definitions),
  'sort',
  'direction',
  'data_mobile',
  ...POSITION_KEYS,
];

export interface ListAddress {
  search: string;
  values: ExecutionFilterValues;
  sort: GridSort;
}

/** Ignores unknown or forbidden values. */
export function parseListUrlParams(query: URLSearchParams, definitions: ExecutionFilters): ListAddress {
  const { search, numero_execucao } = parseExecutionSearchParams(query);
  const values = parseFilterUrlParams(definitions, query);
  const { escopo, designado } = values;
  const sort = query.get('sort');
  return {
    search,
    values: {
      ...values,
      numero_execucao,
      // the list of the user's own executions has no field for this filter, so the user couldn't remove it
      designado: escopo === 'PROPRIAS' ? '' : designado,
    },
    sort: isExecutionSortKey(sort)
      ? { key: sort, direction: query.get('direction') === 'asc' ? 'asc' : 'desc' }
      : NEWEST_FIRST,
  };
}

interface WrittenList extends Omit<ListAddress, 'search'> {
  definitions: ExecutionFilters;
  /** Search text and execution number. */
  text: string;
  number: string;
  /** The selected day in a phone's list; null for today. */
  day: string | null;
}

/** Writes only what differs from the default list. */
export function buildListUrlParams(list: WrittenList): URLSearchParams {
  const { definitions, values, text, number, sort, day } = list;
  const isUsualOrder = sort.key === NEWEST_FIRST.key && sort.direction === NEWEST_FIRST.direction;
  const written: Record<string, string> = {
    ...buildFilterUrlParams(definitions, values),
    busca: text,
    numero_execucao: number,
    ...(!isUsualOrder && { sort: sort.key, direction: sort.direction }),
    data_mobile: day ?? '',
  };
  const query = new URLSearchParams();
  for (const key of getListUrlParamNames(definitions)) if (written[key]) query.set(key, written[key]);
  return query;
}

/** Scroll position in a phone's list, restored when the user returns from an execution. */
export interface SavedPosition {
  day: string | null;
  scroll: number | null;
  /** The card that was opened. */
  card: SeenRow | null;
}

export function parseScrollPosition(query: URLSearchParams): SavedPosition {
  const number = (key: string) => Number.parseFloat(query.get(key) ?? '');
  const day = query.get('data_mobile') ?? '';
  const scroll = Math.round(number('rolagem_mobile'));
  const id = query.get('execucao_mobile') ?? '';
  const top = number('posicao_mobile');
  return {
    day: isIsoDate(day) ? day : null,
    scroll: Number.isFinite(scroll) && scroll > 0 ? scroll : null,
    card: /^[a-z\d-]{1,100}$/i.test(id) && Number.isFinite(top) ? { key: id, top } : null,
  };
}

/** Returns the address of the list without the scroll position. */
export function removeScrollPosition(query: URLSearchParams): string {
  const list = new URLSearchParams(query);
  for (const key of POSITION_KEYS) list.delete(key);
  return list.toString();
}

export function addScrollPosition(query: URLSearchParams, { scroll, card }: Omit<SavedPosition, 'day'>) {
  if (scroll) query.set('rolagem_mobile', String(Math.round(scroll)));
  if (!card) return;
  query.set('execucao_mobile', card.key);
  query.set('posicao_mobile', String(Math.round(card.top)));
}
