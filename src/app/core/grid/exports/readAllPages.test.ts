import { expect, it } from 'vitest';
import { ListChangedError, readAllPages } from './readAllPages';

/** Reads pages in which each letter is a row; capitals are rejected by `accepts`. */
const read = (pages: string[], totals: number[]) =>
  readAllPages({
    readPage: async (page) => ({
      rows: [...(pages[page - 1] ?? '')].map((id) => ({ id })),
      total: totals[page - 1] ?? totals[0] ?? 0,
    }),
    signal: new AbortController().signal,
    accepts: ({ id }) => id === id.toLowerCase(),
  });

it.each([
  ['all pages', ['ab', 'cd'], [4], 'abcd'],
  ['nothing', [''], [0], ''],
  ['what is wanted, and counts only that', ['aXb', 'c'], [3], 'abc'],
])('reads %s', async (_what, pages, totals, ids) => {
  expect((await read(pages, totals)).map(({ id }) => id).join('')).toBe(ids);
});

it.each([
  ['counts other rows by now', ['ab', 'cd'], [4, 5]],
  ['sends a row again', ['ab', 'bc'], [4]],
  ['ends too soon', ['ab', ''], [4]],
  ['holds fewer wanted rows than it counts', ['ab', 'cX'], [4]],
])('gives up a list that %s', async (_what, pages, totals) => {
  await expect(read(pages, totals)).rejects.toThrow(ListChangedError);
});
