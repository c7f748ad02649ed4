import { isCancel } from 'axios';
import { ApiClient } from '../../../client/apiClient';
import { isHttpClientError } from '../../../client/errors';

/** An image that only the signed-in may see: a plain image element couldn't send the session's token. */
export async function fetchProtectedImage(
  url: string,
  unreadableMessage: string,
  signal?: AbortSignal,
): Promise<string> {
  const answer = await ApiClient.get<Blob>(url, { responseType: 'blob', signal });
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error ?? new Error(unreadableMessage));
    reader.readAsDataURL(answer.data);
  });
}

/** No answer, or one that says the server is in trouble. A request that was called off says nothing of either. */
export function isServerOutOfReach(failure: unknown): boolean {
  if (!isHttpClientError(failure) || isCancel(failure)) return false;
  return !failure.response || failure.response.status >= 500;
}
