import type { Failure } from './failures';
import { refusedValue } from './failures';

type Query = Partial<Record<string, string>>;

export const readCount = (text: string | undefined, field: string): number => {
  const count = Number(text);
  if (!Number.isInteger(count) || count < 1) throw refusedCount(field);
  return count;
};

const refusedCount = (field: string): Failure => refusedValue('Informe um número a partir de 1.', field);

/** One page of a list, or the whole of it for whoever asks for no page. The total counts every match. */
export function pagedAnswer<Row, Shown>(rows: Row[], { page, limit }: Query, show: (row: Row) => Shown) {
  const size = page === undefined ? rows.length : readCount(limit ?? '25', 'limit');
  const start = page === undefined ? 0 : (readCount(page, 'page') - 1) * size;
  return {
    data: rows.slice(start, start + size).map(show),
    pagination: { total: rows.length },
    total: rows.length,
  };
}
