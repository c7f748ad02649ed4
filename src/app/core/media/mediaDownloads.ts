/** Files that the server keeps, on their way to the browser's downloads. Failures are the caller's to tell. */
import { ApiClient } from '../../../client/apiClient';
import { apiPath } from '../../../client/apiPath';
import { answerForAsker } from '../../../client/session/asker';
import { answeredFileName } from '../grid/exports/files/answeredFile';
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

/** The server names the file; the other name is for when it doesn't. It is saved for nobody but whoever has asked. */
export async function downloadFile(path: string, fallbackName: string): Promise<void> {
  const request = ApiClient.get<Blob>(path, { responseType: 'blob' });
  const { data, headers } = await answerForAsker(request);
  saveFile(data, answeredFileName(headers['content-disposition'], fallbackName || 'anexo'));
}

export async function downloadMedia({ id = '', nome_arquivo = '' }: StoredMedia): Promise<void> {
  await downloadFile(mediaPath(id), nome_arquivo);
}
