export interface PageReading<Row> {
  /** `page` counts from 1. */
  readPage: (page: number) => Promise<{ rows: Row[]; total: number }>;
  signal: AbortSignal;
  /** Asked after the first page, before the others are read; it refuses by throwing. */
  checkVolume?: (total: number) => unknown;
  /** Whether a row is wanted; others are left out before the rest is counted. */
  accepts?: (row: Row) => boolean;
}

/** The list changed between two of its pages: some of its rows would be missing or stand there twice. */
export class ListChangedError extends Error {
  override name = 'ListChangedError';
}

/** All rows of a list that the server gives in pages only, as one consistent whole. */
export async function readAllPages<Row extends { id: string }>(reading: PageReading<Row>): Promise<Row[]> {
  const { readPage, signal, checkVolume, accepts = () => true } = reading;
  const rows = new Map<string, Row>();
  let total = 0;
  for (let page = 1; page === 1 || rows.size < total; page += 1) {
    signal.throwIfAborted();
    const read = await readPage(page);
    signal.throwIfAborted();
    if (page === 1) {
      total = read.total;
      await checkVolume?.(total);
    }
    const accepted = read.rows.filter(accepts);
    const before = rows.size;
    for (const row of accepted) rows.set(row.id, row);
    const isWhole = rows.size === before + accepted.length && read.total === total;
    if (!isWhole || rows.size > total || (read.rows.length === 0 && total > 0)) throw new ListChangedError();
  }
  return [...rows.values()];
}
