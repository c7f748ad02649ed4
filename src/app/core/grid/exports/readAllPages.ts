export interface ReadAllPagesOptions<Row> {
  /** Reads one page; the first is number 1. */
  readPage: (page: number) => Promise<{ rows: Row[]; total: number }>;
  signal: AbortSignal;
  /** Called with the total after the first page. Throws if the list is too large. */
  checkVolume?: (total: number) => unknown;
  /** Whether to include a row. The server's `total` must count only the included rows. */
  accepts?: (row: Row) => boolean;
}

/** The list changed while its pages were read, so that rows would be missing or duplicated. */
export class ListChangedError extends Error {
  override name = 'ListChangedError';
}

/** Reads all pages of a list. Throws `ListChangedError` if the list changes meanwhile. */
export async function readAllPages<Row extends { id: string }>(
  reading: ReadAllPagesOptions<Row>,
): Promise<Row[]> {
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
