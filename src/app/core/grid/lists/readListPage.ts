import type { AxiosResponse } from 'axios';
import { failWithoutAnswer, hasData } from '../../../../client/answers';
import { ApiClient } from '../../../../client/apiClient';

export interface ListPage<Row, Beside = unknown> {
  rows: Row[];
  /** On all pages. */
  total: number;
  /** What the server sends along with the rows. */
  beside: Beside;
}

interface Answer<Row> {
  data: Row[] | { items: Row[]; total: number };
  total?: number;
  pagination?: { total: number };
}

/** One page of a list, in whichever of its ways the server counts the rows. */
export async function readListPage<Row, Beside = unknown>(
  endpoint: string,
  params: object,
  signal: AbortSignal,
): Promise<ListPage<Row, Beside>> {
  const answer: AxiosResponse<Answer<Row>> = await ApiClient.get(endpoint, { params, signal });
  if (!hasData(answer)) failWithoutAnswer(answer);
  const { data: body } = answer;
  if (!Array.isArray(body.data)) {
    const { items: rows, total } = body.data;
    return { rows, total, beside: body.data as Beside };
  }
  const { data: rows, total = body.pagination?.total ?? rows.length } = body;
  return { rows, total, beside: body as Beside };
}
