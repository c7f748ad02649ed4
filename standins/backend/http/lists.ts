import { ROUTINE_TEXT_COLLATOR } from '../../../src/text/collation';
import type { Failure } from './failures';
import { refusedValue } from './failures';

type Query = Partial<Record<string, string>>;

export const readPositiveInteger = (text: string | undefined, field: string): number => {
  const count = Number(text);
  if (!Number.isInteger(count) || count < 1) throw notPositiveInteger(field);
  return count;
};

const notPositiveInteger = (field: string): Failure =>
  refusedValue('Informe um número a partir de 1.', field);

/** Filter for a search field. Ignores case and blanks around the search text, but not accents. */
export function searchFilter<Row>(
  text: string | undefined,
  textsOf: (row: Row) => (string | null)[],
): (row: Row) => boolean {
  const wanted = text?.trim().toLocaleLowerCase('pt-BR');
  if (!wanted) return () => true;
  return (row) => textsOf(row).some((value) => value?.toLocaleLowerCase('pt-BR').includes(wanted));
}

/** Equal texts are sorted by id, so that pages neither repeat nor miss a row. */
export function sortedByText<Row extends { id: string }>(
  rows: Row[],
  textOf: (row: Row) => string,
  direction?: string,
): Row[] {
  const sign = direction === 'desc' ? -1 : 1;
  return rows
    .map((row) => ({ row, text: textOf(row) }))
    .sort((a, b) => sign * (ROUTINE_TEXT_COLLATOR.compare(a.text, b.text) || (a.row.id < b.row.id ? -1 : 1)))
    .map(({ row }) => row);
}

/**
 * Sorts by the column of the query. Unknown columns are an error, as the client would take the default order for the
 * one that it wanted.
 */
export function sortByQuery<Row extends { id: string }, Key extends string>(
  rows: Row[],
  textsOf: Record<Key | 'nome', (row: Row) => string>,
  { sort = 'nome', direction }: Query,
): Row[] {
  if (!Object.hasOwn(textsOf, sort)) throw refusedValue(`A lista não tem a ordem "${sort}".`, 'sort');
  return sortedByText(rows, textsOf[sort as Key], direction);
}

export const sortedByName = <Row extends { id: string; nome: string }>(rows: Row[]): Row[] =>
  sortedByText(rows, ({ nome }) => nome);

/** Returns one page of the rows, or all of them if the query has no page. `total` counts the rows of all pages. */
export function paginate<Row, Shown>(rows: Row[], { page, limit }: Query, show: (row: Row) => Shown) {
  const size = page === undefined ? rows.length : readPositiveInteger(limit ?? '25', 'limit');
  const start = page === undefined ? 0 : (readPositiveInteger(page, 'page') - 1) * size;
  return {
    data: rows.slice(start, start + size).map(show),
    pagination: { total: rows.length },
    total: rows.length,
  };
}
