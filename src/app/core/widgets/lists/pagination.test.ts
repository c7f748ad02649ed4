/*
 * Checks that a page index beyond the last page becomes the last page, and that row numbers stop
 * at the total.
 */
import { expect, it } from 'vitest';
import { getPageRange } from './pagination';

it.each([
  [0, 25, 0, { pages: 1, page: 0, from: 0, to: 0 }],
  [2, 50, 101, { pages: 3, page: 2, from: 101, to: 101 }],
  [9, 25, 30, { pages: 2, page: 1, from: 26, to: 30 }],
])('page %i with %i rows per page and %i rows in total shows %j', (page, rowsPerPage, total, expected) => {
  expect(getPageRange(page, rowsPerPage, total)).toEqual(expected);
});
