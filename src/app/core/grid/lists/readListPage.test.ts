/*
 * Feeds `readListPage` different response formats through a mocked `ApiClient.get`, and checks the
 * total and the first row of the page it returns.
 */
import { expect, it, vi } from 'vitest';
import { ApiClient } from '../../../../client/apiClient';
import { id, record } from '../../../../text/data/schema';
import { readListPage } from './readListPage';

const [ana, rui] = [{ id: 'ana' }, { id: 'rui' }];

it.each([
  ['a total beside the rows', { data: [ana, rui], total: 5 }, 5],
  ['a total in "pagination"', { data: [ana, rui], pagination: { total: '5' } }, 5],
  ['its rows in "alvos"', { data: { alvos: [ana, rui], total: 5 } }, 5],
  // 3 pages of 2 rows each
  ['only the number of pages', { data: [ana, rui], total_pages: 3 }, 6],
  ['a single page that is not full', { data: [ana], pagination: { total_paginas: 1 } }, 1],
  ['no total, and an empty row', { data: [null, ana, rui] }, 2],
])('returns the rows and the total of a list if the response has %s', async (_, data, total) => {
  vi.spyOn(ApiClient, 'get').mockResolvedValue({ data });
  // `size` only counts where no total is sent: 3 pages give 2 + (3 - 1) * 2 = 6, a single page
  // just its 1 row.
  const request = { endpoint: '/pessoas', params: {}, size: 2, row: record({ id }) };
  const page = await readListPage(request, new AbortController().signal);
  expect(page.total).toBe(total);
  // In the last case, this proves that the leading `null` is dropped.
  expect(page.rows[0]).toEqual(ana);
});
