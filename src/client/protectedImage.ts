/** Loads images that only signed-in users may see: an `img` element can't send the access token. */
import { withDetectedImageType } from '../text/data/pictures';
import { ApiClient } from './apiClient';

export async function fetchImageBlob(path: string, signal?: AbortSignal): Promise<Blob> {
  const { data } = await ApiClient.get<Blob>(path, { responseType: 'blob', signal });
  const picture = await withDetectedImageType(data);
  if (!picture) throw new Error('Não foi possível carregar a imagem');
  return picture;
}

/** Returns a data URL, which can be stored. */
export async function fetchImageAsDataUrl(path: string, signal?: AbortSignal): Promise<string> {
  const picture = await fetchImageBlob(path, signal);
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(picture);
  });
}
