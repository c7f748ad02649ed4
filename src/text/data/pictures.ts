/**
 * Image types, detected by the first bytes of a file instead of its name: an SVG disguised as a photo could run its
 * scripts as one of our own pages when opened.
 */
type PictureType = 'image/jpeg' | 'image/png' | 'image/webp';

const SIGNATURE_LENGTH = 12;

export function detectPictureType(bytes: Uint8Array): PictureType | null {
  const start = String.fromCharCode(...bytes.subarray(0, SIGNATURE_LENGTH));
  if (start.startsWith('\xff\xd8\xff')) return 'image/jpeg';
  if (start.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  return start.startsWith('RIFF') && start.endsWith('WEBP') ? 'image/webp' : null;
}

/** Returns the file with its actual type; null if it isn't a JPEG, PNG or WebP. */
export async function withDetectedImageType(file: Blob): Promise<Blob | null> {
  const type = detectPictureType(new Uint8Array(await file.slice(0, SIGNATURE_LENGTH).arrayBuffer()));
  return type && file.slice(0, file.size, type);
}
