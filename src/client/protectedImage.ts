/** Images that only the signed-in may see: a plain image element couldn't send the session's token. */
import { asPicture } from '../text/data/pictures';
import { ApiClient } from './apiClient';

export async function fetchPicture(path: string, signal?: AbortSignal): Promise<Blob> {
  const { data } = await ApiClient.get<Blob>(path, { responseType: 'blob', signal });
  const picture = await asPicture(data);
  if (!picture) throw new Error('Não foi possível carregar a imagem');
  return picture;
}

/** As a data address, which can be kept. */
export async function fetchProtectedImage(path: string, signal?: AbortSignal): Promise<string> {
  const picture = await fetchPicture(path, signal);
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}
