import { failWithoutAnswer, hasData } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';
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
const listPage = record({ ...counts, pagination: whole(record(counts)) });

interface PageRequest<Row, Beside> {
  endpoint: string;
  params: object;
  /** The most that one page holds. */
  size?: number;
  row?: Description<Row>;
  beside?: Description<Beside>;
}

/** One page of a list, in whichever of its ways the server sends and counts the rows. */
export async function readListPage<Row, Beside = unknown>(
  { endpoint, params, size = 0, row, beside }: PageRequest<Row, Beside>,
  signal: AbortSignal,
): Promise<ListPage<Row, Beside>> {
  const answer = await ApiClient.get(endpoint, { params, signal });
  if (!hasData(answer)) failWithoutAnswer(answer);
  const body = isRecord(answer.data.data) ? answer.data.data : { ...answer.data, items: answer.data.data };

  const { items: rows } = record({ items: alsoCalled(list(row ?? asSent), 'alvos') }).read(body) as {
    items: Row[];
  };
  const { pagination, ...told } = read(whole(listPage), body) ?? { pagination: {} };
  const pages = told.total_pages ?? pagination.total_pages ?? 0;
  return {
    rows,
    // by its pages alone a list may turn out shorter on its last one
    total: told.total ?? pagination.total ?? rows.length + Math.max(0, pages - 1) * size,
    beside: read(beside ?? asSent, body) as Beside,
  };
}
