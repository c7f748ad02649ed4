/** What the requests of the offline stores have in common. The stores judge the responses and failures themselves. */
import type { AxiosResponse } from 'axios';
import { getSelectedServer } from '../../boot/selectedServer';
import { hasResponseData, throwNetworkError } from '../../client/responses';
import { CodedError } from '../../text/data/codedErrors';
import { nativeConnected } from '../vault/connectivity';

/** Whose work a request carries: the grant that the vault was opened with, and the server that the work is for. */
interface Credentials {
  grant?: string;
  serverId?: string;
}

export const offlineRequest = ({ grant, serverId }: Credentials) => ({
  headers: { 'X-Tovalin-Offline-Grant': grant, 'X-Tovalin-Mobile-Server': serverId },
});

/** Local work waits for a connection that the phone vouches for; no request goes out on a guess. */
export function assertConnected(): void {
  if (!nativeConnected()) throw new CodedError('NETWORK_UNAVAILABLE');
}

/** False for work that belongs to another server of the phone. */
export const isSelectedServer = (serverId: string) => getSelectedServer()?.id === serverId;

export interface StatusAndBody {
  status: number;
  data: unknown;
}

/** For stores that tell several good responses apart. */
export async function statusAndBody(request: Promise<AxiosResponse<unknown>>): Promise<StatusAndBody> {
  const response = await request;
  const { status, data } = response;
  return hasResponseData(response) ? { status, data } : throwNetworkError(response);
}
