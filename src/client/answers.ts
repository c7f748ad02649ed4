import type { AxiosResponse } from 'axios';

/** What the server answers, out of the `{ data }` in which it sends single records and whole lists. */
export async function dataOf<Data>(request: Promise<AxiosResponse<{ data: Data }>>): Promise<Data> {
  return (await request).data.data;
}
