/*
 * Checks how a file name is taken from a Content-Disposition header and how `readAllPages`
 * gathers, rejects and stops. The paging tests feed it canned pages, so each outcome follows from
 * the ids and totals listed in the test.
 */
import { describe, expect, it } from 'vitest';
import { parseContentDisposition } from './files/receivedFile';
import { ListChangedError, readAllPages } from './readAllPages';

// The encoded `filename*` wins over the plain `filename`. In the fourth case the last escape,
// `%A`, is cut short and can't be decoded, so the fallback name is used, as without a header.
it.each([
  [`attachment; filename="x.xlsx"; filename*=UTF-8''execu%C3%A7%C3%B5es.xlsx`, 'execuções.xlsx'],
  ['attachment; filename="modelo de lojas.xlsx"', 'modelo de lojas.xlsx'],
  ['attachment; filename=modelo.xlsx', 'modelo.xlsx'],
  [`attachment; filename*=UTF-8''%E0%A4%A`, 'dados.xlsx'],
  [undefined, 'dados.xlsx'],
])('saves a download with the Content-Disposition header %j as %s', (disposition, name) => {
  expect(parseContentDisposition(disposition, 'dados.xlsx')).toBe(name);
});

describe('readAllPages', () => {
  const { signal } = new AbortController();
  const row = (id: string) => ({ id });
  // Each tuple is one page: a letter per row, then the total it reports. Pages beyond the last are
  // empty with total 0.
  const pagesOf =
    (...pages: [ids: string, total: number][]) =>
    async (page: number) => {
      const [ids, total] = pages[page - 1] ?? ['', 0];
      return { rows: [...ids].map(row), total };
    };

  it('readAllPages returns the rows of all pages, and none for an empty list', async () => {
    expect(await readAllPages({ readPage: pagesOf(['ab', 3], ['c', 3]), signal })).toEqual(
      [...'abc'].map(row),
    );
    expect(await readAllPages({ readPage: pagesOf(['', 0]), signal })).toEqual([]);
  });

  // In the first case page 2 brings two rows, but b is already known, so the count grows from 2 to
  // 3 instead of 4. In the last, two rows exceed a total of 0.
  it.each([
    ['the same row twice', pagesOf(['ab', 4], ['bc', 4])],
    ['different totals', pagesOf(['ab', 4], ['cd', 5])],
    ['fewer rows than the total', pagesOf(['ab', 4], ['', 4])],
    ['more rows than the total', pagesOf(['ab', 0])],
  ])('readAllPages throws ListChangedError if the pages have %s', async (_what, readPage) => {
    await expect(readAllPages({ readPage, signal })).rejects.toThrow(ListChangedError);
  });

  it('readAllPages requests no further page after it was cancelled or the list is too large', async () => {
    const cancellation = new AbortController();
    const asked: number[] = [];
    const reading = readAllPages({
      readPage: async (page) => {
        asked.push(page);
        // Aborts while page 1 is being read. With one row of 9, the loop would otherwise ask for
        // page 2.
        cancellation.abort();
        return { rows: [row('a')], total: 9 };
      },
      signal: cancellation.signal,
    });
    await expect(reading).rejects.toThrow();
    expect(asked).toEqual([1]);
    // A second read would end in `ListChangedError`, whose message is empty, so matching 'grande'
    // also shows that reading stopped after page 1.
    const checkVolume = () => Promise.reject(new Error('grande demais'));
    await expect(readAllPages({ readPage: pagesOf(['a', 2]), signal, checkVolume })).rejects.toThrow(
      'grande',
    );
  });
});
