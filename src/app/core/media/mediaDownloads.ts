/** Files that the server keeps, on their way to the browser's downloads. Failures are the caller's to tell. */
import type { AxiosRequestConfig } from 'axios';
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { currentRequestSession, responseForSameSession } from '../../../client/session/requestSession';
import { receivedFileName } from '../grid/exports/files/receivedFile';
import { saveFile } from '../grid/exports/files/saveFile';

/** What is read of a media record; one without an id isn't on the server yet. */
export interface StoredMedia {
  id?: string;
  nome_arquivo?: string;
  tamanho_bytes?: number;
}

export function mediaPath(id: string): string {
  return apiPath`/midias/${id}/download`;
}

/** By the session and the path. */
const onTheirWay = new Map<string, Promise<void>>();

/**
 * The server names the file; the other name is for when it doesn't. It is saved for nobody but whoever has asked. As it may
 * take minutes, people go on meanwhile: who presses again gets the same file, once.
 */
export function downloadFile(
  path: string,
  fallbackName: string,
  options?: AxiosRequestConfig,
): Promise<void> {
  const file = `${currentRequestSession()?.sessionId} ${path}`;
  const download =
    onTheirWay.get(file) ?? saveResponse(path, fallbackName, options).finally(() => onTheirWay.delete(file));
  onTheirWay.set(file, download);
  return download;
}

async function saveResponse(path: string, fallbackName: string, options?: AxiosRequestConfig): Promise<void> {
  const request = ApiClient.get<Blob>(path, { ...options, responseType: 'blob' });
  const { data, headers } = await responseForSameSession(request);
  saveFile(data, receivedFileName(headers['content-disposition'], fallbackName || 'anexo'));
}

export async function downloadMedia({ id = '', nome_arquivo = '' }: StoredMedia): Promise<void> {
  await downloadFile(mediaPath(id), nome_arquivo);
}
