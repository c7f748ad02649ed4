import { ApiClient } from '../../../../client/apiClient';
import { hasResponseData, throwNetworkError } from '../../../../client/responses';
import { isRecord } from '../../../../text/data/records';
import {
  list,
  optional,
  orDefaults,
  parse,
  record,
  required,
  type Schema,
  unchecked,
  withAliases,
} from '../../../../text/data/schema';

export interface ListPage<Row, Beside = unknown> {
  rows: Row[];
  /** Number of rows on all pages. */
  total: number;
  /** Further data that the server sends with the rows. */
  beside: Beside;
}

const counts = {
  total: optional(required.number),
  total_pages: withAliases(optional(required.number), 'total_paginas'),
};
const createListPageSchema = <Row>(row: Schema<Row>) =>
  record({ ...counts, items: withAliases(list(row), 'alvos'), pagination: orDefaults(record(counts)) });

interface PageRequest<Row, Beside> {
  endpoint: string;
  params: object;
  /** Maximum number of rows on a page. */
  size?: number;
  row: Schema<Row>;
  beside?: Schema<Beside>;
}

/** Loads one page of a list, in any of the formats that the server uses for rows and total. */
export async function readListPage<Row, Beside = unknown>(
  { endpoint, params, size = 0, row, beside }: PageRequest<Row, Beside>,
  signal: AbortSignal,
): Promise<ListPage<Row, Beside>> {
  const response = await ApiClient.get(endpoint, { params, signal });
  if (!hasResponseData(response)) throwNetworkError(response);
  const { data } = response.data;
  const body = isRecord(data) ? data : { ...response.data, items: data };
  const page = parse(createListPageSchema(row), body) ?? throwNetworkError(response);
  const pages = page.total_pages ?? page.pagination.total_pages ?? 0;
  return {
    rows: page.items,
    // if the server sends no total, it is estimated from the number of pages: the last page may have fewer rows
    total: page.total ?? page.pagination.total ?? page.items.length + Math.max(0, pages - 1) * size,
    beside: parse(beside ?? unchecked, body) as Beside,
  };
}
