/** What the requests of all offline stores share. The stores handle responses and failures themselves. */
import type { AxiosResponse } from 'axios';
import { getSelectedServer } from '../../boot/selectedServer';
import { hasResponseData, throwNetworkError } from '../../client/responses';
import { CodedError } from '../../text/data/codedErrors';
import { nativeConnected } from '../vault/connectivity';

/** The grant with which the vault was opened, and the server to which the data belong. */
interface OfflineCredentials {
  grant?: string;
  serverId?: string;
}

export const offlineRequestOptions = ({ grant, serverId }: OfflineCredentials) => ({
  headers: { 'X-Tovalin-Offline-Grant': grant, 'X-Tovalin-Mobile-Server': serverId },
});

/** Throws unless the phone reports a connection, as offline work is only sent when there certainly is one. */
export function assertConnected(): void {
  if (!nativeConnected()) throw new CodedError('NETWORK_UNAVAILABLE');
}

/** False for data that belong to another server. */
export const isSelectedServer = (serverId: string) => getSelectedServer()?.id === serverId;

export interface StatusAndBody {
  status: number;
  data: unknown;
}

/** For stores that handle several successful statuses differently. */
export async function getStatusAndBody(request: Promise<AxiosResponse<unknown>>): Promise<StatusAndBody> {
  const response = await request;
  const { status, data } = response;
  return hasResponseData(response) ? { status, data } : throwNetworkError(response);
}
