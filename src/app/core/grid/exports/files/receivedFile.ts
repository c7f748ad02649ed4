/** Downloads of files that the server generates. */
import type { AxiosResponse } from 'axios';
import { downloadBlob } from './downloadBlob';

const SPREADSHEET_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';

/**
 * Reads the file name from a `Content-Disposition` header. The encoded form takes precedence, as only that keeps
 * accents.
 */
export function parseContentDisposition(disposition: unknown, fallback: string): string {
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

export function saveSpreadsheetResponse({ data, headers }: AxiosResponse<BlobPart>, fallbackName: string) {
  const name = parseContentDisposition(headers['content-disposition'], fallbackName);
  downloadBlob(new Blob([data], { type: SPREADSHEET_TYPE }), name);
}
