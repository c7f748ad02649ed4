import type { AxiosResponse } from 'axios';
import { dataOf } from '../../../../client/answers';
import { answerForAsker } from '../../../../client/session/asker';

/**
 * The record as the list that is under way holds it. What is saved whole takes from it whatever wasn't edited here:
 * colleagues may have changed that since the form was opened.
 */
export async function recordNow<Row extends { id: string }>(
  list: Promise<AxiosResponse<{ data: Row[] }>>,
  record: Row,
): Promise<Row> {
  const rows = await answerForAsker(dataOf(list));
  return rows.find(({ id }) => id === record.id) ?? record;
}
