/** Saves files from the server to the device's downloads. Callers must report errors to the user. */
import type { AxiosRequestConfig } from 'axios';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { identifyCurrentSession, rejectIfSessionReplaced } from '../../../client/session/requestSession';
import { downloadBlob } from '../grid/exports/files/downloadBlob';
import { parseContentDisposition } from '../grid/exports/files/receivedFile';

/** Fields of a media record that a download needs. Without an id, the file isn't on the server yet. */
export interface StoredMedia {
  id?: string;
  nome_arquivo?: string;
  tamanho_bytes?: number;
}

export function mediaDownloadPath(id: string): string {
  return apiPath`/midias/${id}/download`;
}

/** Downloads in flight, by session and path. */
const downloadsInFlight = new Map<string, Promise<void>>();

/**
 * Saves a file under the name that the server sends, or as `fallbackName` if it sends none. Nothing is saved if the
 * session has ended or was replaced meanwhile. Concurrent calls share one download, as it may take minutes and users
 * press again.
 */
export function downloadFile(
  path: string,
  fallbackName: string,
  options?: AxiosRequestConfig,
): Promise<void> {
  const file = `${identifyCurrentSession()?.sessionId} ${path}`;
  const download =
    downloadsInFlight.get(file) ??
    downloadAndSaveFile(path, fallbackName, options).finally(() => downloadsInFlight.delete(file));
  downloadsInFlight.set(file, download);
  return download;
}

async function downloadAndSaveFile(
  path: string,
  fallbackName: string,
  options?: AxiosRequestConfig,
): Promise<void> {
  const request = ApiClient.get<Blob>(path, { ...options, responseType: 'blob' });
  const { data, headers } = await rejectIfSessionReplaced(request);
  downloadBlob(data, parseContentDisposition(headers['content-disposition'], fallbackName || 'anexo'));
}

export async function downloadMedia({ id = '', nome_arquivo = '' }: StoredMedia): Promise<void> {
  await downloadFile(mediaDownloadPath(id), nome_arquivo);
}
