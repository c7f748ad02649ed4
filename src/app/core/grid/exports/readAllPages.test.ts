/*
 * Runs `readAllPages` against an in-memory list: each string is a page and each letter a row id.
 * One table covers complete reads, the other lists that change between pages.
 */
import { expect, it } from 'vitest';
import { ListChangedError, readAllPages } from './readAllPages';

/** Reads pages in which each letter is a row; capitals are rejected by `accepts`. */
const read = (pages: string[], totals: number[]) =>
  readAllPages({
    // A page past the end is empty, and a page without its own total repeats the first.
    readPage: async (page) => ({
      rows: [...(pages[page - 1] ?? '')].map((id) => ({ id })),
      total: totals[page - 1] ?? totals[0] ?? 0,
    }),
    signal: new AbortController().signal,
    accepts: ({ id }) => id === id.toLowerCase(),
  });

it.each([
  ['two pages', ['ab', 'cd'], [4], 'abcd'],
  ['no rows', [''], [0], ''],
  ['a row that doesn’t pass', ['aXb', 'c'], [3], 'abc'],
])('returns all rows of a list that pass the caller’s filter: %s', async (_what, pages, totals, ids) => {
  expect((await read(pages, totals)).map(({ id }) => id).join('')).toBe(ids);
});

// In the last case X is rejected, so three of four rows are in and page 3 comes back empty, which
// throws.
it.each([
  ['the total changes between two pages', ['ab', 'cd'], [4, 5]],
  ['two pages contain the same row', ['ab', 'bc'], [4]],
  ['a page is empty before the total is reached', ['ab', ''], [4]],
  ['there are fewer accepted rows than the total', ['ab', 'cX'], [4]],
])('throws an error that the list has changed if %s', async (_what, pages, totals) => {
  await expect(read(pages, totals)).rejects.toThrow(ListChangedError);
});
