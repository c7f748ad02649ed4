/** Bytes as text: standard base64 to and from the Android shell, base64url in grants. */

/** Short enough for the arguments of one call, and divisible by 3, so that the texts of all slices join into one. */
const SLICE_BYTES = 6_144;

/** Newer web views do it by themselves, some twenty times faster; the language's types don't know it yet. */
type EncodingBytes = Uint8Array & { toBase64?(): string };

export function bytesToBase64(bytes: EncodingBytes): string {
  if (bytes.toBase64) return bytes.toBase64();
  let base64 = '';
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    const slice = bytes.subarray(start, start + SLICE_BYTES);
    // spreading the slice into the call takes five times as long
    base64 += btoa(Reflect.apply(String.fromCharCode, null, slice));
  }
  return base64;
}

export function base64ToBytes(base64: string): Uint8Array<ArrayBuffer> {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  for (let index = 0; index < text.length; index += 1) bytes[index] = text.charCodeAt(index);
  return bytes;
}

export function base64UrlToBytes(base64Url: string): Uint8Array<ArrayBuffer> {
  return base64ToBytes(base64Url.replaceAll('-', '+').replaceAll('_', '/'));
}
