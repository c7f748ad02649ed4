import { ROUTINE_TEXT_COLLATOR } from '../../../src/text/collation';
import type { Failure } from './failures';
import { refusedValue } from './failures';

type Query = Partial<Record<string, string>>;

export const readCount = (text: string | undefined, field: string): number => {
  const count = Number(text);
  if (!Number.isInteger(count) || count < 1) throw refusedCount(field);
  return count;
};

const refusedCount = (field: string): Failure => refusedValue('Informe um número a partir de 1.', field);

/** The test of a search field: blanks around the text and letter case do not count, accents do. */
export function containing<Row>(
  text: string | undefined,
  textsOf: (row: Row) => (string | null)[],
): (row: Row) => boolean {
  const wanted = text?.trim().toLocaleLowerCase('pt-BR');
  if (!wanted) return () => true;
  return (row) => textsOf(row).some((value) => value?.toLocaleLowerCase('pt-BR').includes(wanted));
}

/** As people look names up. The order is total, so that pages neither repeat nor miss a row. */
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

/** Whoever asks for an order that the list doesn't know would take the usual one for it: better to hear of it at once. */
export function sortedAsAsked<Row extends { id: string }, Key extends string>(
  rows: Row[],
  textsOf: Record<Key | 'nome', (row: Row) => string>,
  { sort = 'nome', direction }: Query,
): Row[] {
  if (!Object.hasOwn(textsOf, sort)) throw refusedValue(`A lista não tem a ordem "${sort}".`, 'sort');
  return sortedByText(rows, textsOf[sort as Key], direction);
}

export const sortedByName = <Row extends { id: string; nome: string }>(rows: Row[]): Row[] =>
  sortedByText(rows, ({ nome }) => nome);

/** One page of a list, or the whole of it for whoever asks for no page. The total counts every match. */
export function pageOf<Row, Shown>(rows: Row[], { page, limit }: Query, show: (row: Row) => Shown) {
  const size = page === undefined ? rows.length : readCount(limit ?? '25', 'limit');
  const start = page === undefined ? 0 : (readCount(page, 'page') - 1) * size;
  return {
    data: rows.slice(start, start + size).map(show),
    pagination: { total: rows.length },
    total: rows.length,
  };
}
