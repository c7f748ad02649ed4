/** Deletes photos and files that the phone no longer needs. Failures are ignored, as they only cost storage. */
import type { OfflineBinding, PackageMediaItem } from '../../form/records/uploadRecords';
import type { NativeScope } from '../../native/tovalinOffline';
import { localFirstKeys } from '../localFirst/records/keys';
import { CAMERA_CAPTURE_NAME_PATTERN, type nativeMediaBridge } from '../vault/nativeMediaBridge';
import { pickOwnerIds } from '../vault/transactions/offlineScope';

type Phone = Pick<typeof nativeMediaBridge, 'releaseCameraCapture' | 'purgeMedia'>;

export const isCameraPhoto = ({ tipo, name }: Pick<PackageMediaItem, 'tipo' | 'name'>) =>
  tipo === 'FOTO' && CAMERA_CAPTURE_NAME_PATTERN.test(name);

/** Ids of photos whose originals were deleted since the app started. */
const mediaIdsWithoutOriginal = new Set<string>();

/**
 * Lets the shell delete its originals of photos that the vault has a record of. Called whenever photos are read or
 * sent.
 */
export async function releaseCommittedCameraCaptures(
  phone: Phone,
  binding: OfflineBinding,
  items: readonly PackageMediaItem[],
): Promise<void> {
  const photos = items.filter((item) => isCameraPhoto(item) && !mediaIdsWithoutOriginal.has(item.media_id));
  if (photos.length === 0) return;
  const { mediaIndex: referenceKey } = await localFirstKeys(binding);
  const place = { ...pickOwnerIds(binding), referenceKey };
  await Promise.allSettled(
    photos.map(async ({ name, media_id }) => {
      await phone.releaseCameraCapture({ ...place, captureName: name, mediaId: media_id });
      mediaIdsWithoutOriginal.add(media_id);
    }),
  );
}

/** Deletes bytes that no record refers to any more. */
export async function purgeMedia(
  phone: Phone,
  owner: NativeScope,
  mediaIds: readonly string[],
): Promise<void> {
  const place = pickOwnerIds(owner);
  await Promise.allSettled(mediaIds.map((mediaId) => phone.purgeMedia({ ...place, mediaId })));
}
