import { ApiClient } from '../../../../client/apiClient';
import { failWithoutResponse, hasData } from '../../../../client/responses';
import {
  alsoCalled,
  asSent,
  type Description,
  list,
  needed,
  optional,
  read,
  record,
  whole,
} from '../../../../text/data/door';
import { isRecord } from '../../../../text/data/records';

export interface ListPage<Row, Beside = unknown> {
  rows: Row[];
  /** On all pages. */
  total: number;
  /** What the server sends along with the rows. */
  beside: Beside;
}

const counts = {
  total: optional(needed.number),
  total_pages: alsoCalled(optional(needed.number), 'total_paginas'),
};
const listPage = <Row>(row: Description<Row>) =>
  record({ ...counts, items: alsoCalled(list(row), 'alvos'), pagination: whole(record(counts)) });

interface PageRequest<Row, Beside> {
  endpoint: string;
  params: object;
  /** The most that one page holds. */
  size?: number;
  row: Description<Row>;
  beside?: Description<Beside>;
}

/** One page of a list, in whichever of its ways the server sends and counts the rows. */
export async function readListPage<Row, Beside = unknown>(
  { endpoint, params, size = 0, row, beside }: PageRequest<Row, Beside>,
  signal: AbortSignal,
): Promise<ListPage<Row, Beside>> {
  const response = await ApiClient.get(endpoint, { params, signal });
  if (!hasData(response)) failWithoutResponse(response);
  const { data } = response.data;
  const body = isRecord(data) ? data : { ...response.data, items: data };
  const page = read(listPage(row), body) ?? failWithoutResponse(response);
  const pages = page.total_pages ?? page.pagination.total_pages ?? 0;
  return {
    rows: page.items,
    // by its pages alone a list may turn out shorter on its last one
    total: page.total ?? page.pagination.total ?? page.items.length + Math.max(0, pages - 1) * size,
    beside: read(beside ?? asSent, body) as Beside,
  };
}
