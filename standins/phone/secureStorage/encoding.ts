/*
 * Converts bytes to unpadded base64url and text to and from UTF-8, building on the app's own
 * base64 function.
 */
import { bytesToBase64 } from '../../../src/text/data/base64';

export function toBase64Url(bytes: Uint8Array): string {
  return bytesToBase64(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

export const toUtf8 = (text: string) => new TextEncoder().encode(text);
export const fromUtf8 = (bytes: BufferSource) => new TextDecoder().decode(bytes);
