import type { AxiosResponse } from 'axios';
import { dataOf } from '../../../client/responses';
import { responseForAsker } from '../../../client/session/asker';
import { type Description, list } from '../../../text/data/door';

/**
 * The record as the list that is under way holds it. What is saved whole takes from it whatever wasn't edited here:
 * colleagues may have changed that since the form was opened.
 */
export async function recordNow<Row extends { id: string }>(
  request: Promise<AxiosResponse>,
  record: Row,
  row: Description<Row>,
): Promise<Row> {
  const rows = await responseForAsker(dataOf(request, list(row)));
  return rows.find(({ id }) => id === record.id) ?? record;
}
