import { expect, it, vi } from 'vitest';
import { ApiClient } from '../../../../client/apiClient';
import { id, record } from '../../../../text/data/schema';
import { readListPage } from './readListPage';

const [ana, rui] = [{ id: 'ana' }, { id: 'rui' }];

it.each([
  ['rows and their number', { data: [ana, rui], total: 5 }, 5],
  ['a number beside the rows', { data: [ana, rui], pagination: { total: '5' } }, 5],
  ['rows under another name', { data: { alvos: [ana, rui], total: 5 } }, 5],
  // 3 pages of 2 rows each
  ['no number but that of the pages', { data: [ana, rui], total_pages: 3 }, 6],
  ['one page that has room left', { data: [ana], pagination: { total_paginas: 1 } }, 1],
  ['rows alone', { data: [null, ana, rui] }, 2],
])('reads %s', async (_, data, total) => {
  vi.spyOn(ApiClient, 'get').mockResolvedValue({ data });
  const request = { endpoint: '/pessoas', params: {}, size: 2, row: record({ id }) };
  const page = await readListPage(request, new AbortController().signal);
  expect(page.total).toBe(total);
  expect(page.rows[0]).toEqual(ana);
});
