/** Converts bytes to text and back: standard base64 for the Android shell, base64url in offline grants. */

/** Small enough for the arguments of one call, and divisible by 3, so that the encoded slices can be joined. */
const SLICE_BYTES = 6_144;

/** Newer web views have `toBase64`, which is some twenty times faster, but missing in TypeScript's types. */
type EncodingBytes = Uint8Array & { toBase64?(): string };

export function bytesToBase64(bytes: EncodingBytes): string {
  if (bytes.toBase64) return bytes.toBase64();
  let base64 = '';
  for (let start = 0; start < bytes.length; start += SLICE_BYTES) {
    const slice = bytes.subarray(start, start + SLICE_BYTES);
    // `Reflect.apply`, as spreading the slice takes five times as long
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
