/** The list as it stands in the page's address, so that people can share it and come back to it. */
import { isIsoDate } from '../../../../text/time/dates';
import { parseExecutionSearchParams } from '../../../core/executions/useExecutionSearch';
import {
  buildFilterUrlParams,
  listFilterUrlParams,
  parseFilterUrlParams,
} from '../../../core/grid/address/filterUrlParams';
import type { GridSort } from '../../../core/grid/lists/gridList';
import type { SeenRow } from '../../../core/widgets/lists/useScrollRestoration';
import { isSortKey, NEWEST_FIRST } from '../columns/plannerOrder';
import type { ExecutionFilters, ExecutionFilterValues } from './plannerFilters';

/** Where the window stood when an execution was opened. */
const POSITION_KEYS = ['rolagem_mobile', 'execucao_mobile', 'posicao_mobile'];

/** All that means nothing to another person, or in another Portal. */
export const listAddressKeys = (definitions: ExecutionFilters) => [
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

/** What isn't known, or not allowed, is left out. */
export function readListAddress(query: URLSearchParams, definitions: ExecutionFilters): ListAddress {
  const { search, numero_execucao } = parseExecutionSearchParams(query);
  const values = parseFilterUrlParams(definitions, query);
  const { escopo, designado } = values;
  const sort = query.get('sort');
  return {
    search,
    values: {
      ...values,
      numero_execucao,
      // a link from somebody who sees more must not hide all that is one's own: there is no field to take it back
      designado: escopo === 'PROPRIAS' ? '' : designado,
    },
    sort: isSortKey(sort)
      ? { key: sort, direction: query.get('direction') === 'asc' ? 'asc' : 'desc' }
      : NEWEST_FIRST,
  };
}

interface WrittenList extends Omit<ListAddress, 'search'> {
  definitions: ExecutionFilters;
  /** The words and the number that are looked for. */
  text: string;
  number: string;
  /** The day on which a phone's list stands, unless that is today. */
  day: string | null;
}

/** Only what differs from the list that opens without an address. */
export function writeListAddress(list: WrittenList): URLSearchParams {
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
  for (const key of listAddressKeys(definitions)) if (written[key]) query.set(key, written[key]);
  return query;
}

/** Where a phone's list was left, to be found again after the visit to an execution. */
export interface LeftPosition {
  day: string | null;
  scroll: number | null;
  /** The card that was opened. */
  card: SeenRow | null;
}

export function readLeftPosition(query: URLSearchParams): LeftPosition {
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

/** The list itself, wherever somebody stood in it. */
export function withoutPosition(query: URLSearchParams): string {
  const list = new URLSearchParams(query);
  for (const key of POSITION_KEYS) list.delete(key);
  return list.toString();
}

export function writeLeftPosition(query: URLSearchParams, { scroll, card }: Omit<LeftPosition, 'day'>) {
  if (scroll) query.set('rolagem_mobile', String(Math.round(scroll)));
  if (!card) return;
  query.set('execucao_mobile', card.key);
  query.set('posicao_mobile', String(Math.round(card.top)));
}
