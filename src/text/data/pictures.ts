/**
 * A picture is what its first bytes say, whatever it is called: an SVG that passes for a photo, opened alone, would run
 * its scripts as one of our own pages.
 */
type PictureType = 'image/jpeg' | 'image/png' | 'image/webp';

const SIGNATURE_LENGTH = 12;

export function pictureTypeOf(bytes: Uint8Array): PictureType | null {
  const start = String.fromCharCode(...bytes.subarray(0, SIGNATURE_LENGTH));
  if (start.startsWith('\xff\xd8\xff')) return 'image/jpeg';
  if (start.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png';
  return start.startsWith('RIFF') && start.endsWith('WEBP') ? 'image/webp' : null;
}

/** The same file under its true type; null when it is no JPEG, PNG or WebP. */
export async function asPicture(file: Blob): Promise<Blob | null> {
  const type = pictureTypeOf(new Uint8Array(await file.slice(0, SIGNATURE_LENGTH).arrayBuffer()));
  return type && file.slice(0, file.size, type);
}
