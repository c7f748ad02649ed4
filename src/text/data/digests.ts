/** SHA-256 digests, by which server, phone and pages verify that they have the same content. */
import { isTextMatching } from './records';

const SHA256_HEX = /^[\da-f]{64}$/;

/** Lower case only, as digests are compared as text. */
export function isSha256Hex(value: unknown): value is string {
  return isTextMatching(value, SHA256_HEX);
}

export async function sha256Hex(bytes: BufferSource): Promise<string> {
  return bytesToHex(new Uint8Array(await crypto.subtle.digest('SHA-256', bytes)));
}

export function bytesToHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('');
}
