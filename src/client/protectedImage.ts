import { ApiClient } from './apiClient';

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
