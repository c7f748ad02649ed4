/** Files that the server makes, on their way to the browser's downloads. */
import type { AxiosResponse } from 'axios';
import { saveFile } from './saveFile';

const SPREADSHEET_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/** The name out of a `Content-Disposition`; its encoded form counts first, as it alone keeps accents. */
export function receivedFileName(disposition: unknown, fallback: string): string {
  const header = typeof disposition === 'string' ? disposition : '';
  const encoded = /filename\*=UTF-8''([^;]+)/i.exec(header)?.[1]?.replaceAll('"', '');
  if (encoded) {
    try {
      return decodeURIComponent(encoded);
    } catch {
      return fallback;
    }
  }
  return /filename="?([^";]+)"?/i.exec(header)?.[1]?.trim() || fallback;
}

export function saveReceivedSpreadsheet({ data, headers }: AxiosResponse<BlobPart>, fallbackName: string) {
  const name = receivedFileName(headers['content-disposition'], fallbackName);
  saveFile(new Blob([data], { type: SPREADSHEET_TYPE }), name);
}
