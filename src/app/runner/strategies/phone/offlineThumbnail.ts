import { shrinkPhoto } from '../../../../offline/evidence/evidencePreview';

const LARGEST_SIDE = 480;

/** Creates the thumbnail of a photo. Returns null if that fails, as the photo can be stored without one. */
export async function makeOfflineThumbnail(
  bytes: Uint8Array<ArrayBuffer>,
  type: string,
): Promise<Uint8Array<ArrayBuffer> | null> {
  try {
    const photo = new Blob([bytes], { type: type || 'image/jpeg' });
    const thumbnail = await shrinkPhoto(photo, LARGEST_SIDE, 0.72);
    return thumbnail.size > 0 ? new Uint8Array(await thumbnail.arrayBuffer()) : null;
  } catch {
    return null;
  }
}
