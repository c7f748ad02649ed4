/** Copies photos, files and question images into the phone's media store. */
import type { MediaOperations, NativeScope } from '../../native/tovalinOffline';
import { bytesToBase64 } from '../../text/data/base64';
import { throwCoded } from '../../text/data/codedErrors';
import { sha256Hex } from '../../text/data/digests';

const CHUNK_BYTES = 524_288;
const MAX_PREVIEW_BYTES = 524_288;

type StagingBridge = Pick<MediaOperations, 'stageMediaChunk' | 'commitMedia' | 'discardMediaStaging'>;

interface MediaToStage {
  mediaId: string;
  bytes: Uint8Array<ArrayBuffer>;
  /** Ignored if it is too large for the phone's media store. */
  previewBytes?: Uint8Array | null;
}

export interface StagedMedia {
  sha256: string;
  size: number;
  hasPreview: boolean;
}

/**
 * Resolves when the phone's media store has exactly these bytes. A failed copy leaves nothing there. Doesn't use the
 * vault, so it can run inside the transaction that records the media. The page stays responsive between two chunks.
 */
export async function stageNativeMedia(
  bridge: StagingBridge,
  { serverId, usuarioId, empresaId }: NativeScope,
  { mediaId, bytes, previewBytes }: MediaToStage,
): Promise<StagedMedia> {
  const place = { serverId, usuarioId, empresaId, mediaId };
  const totalBytes = bytes.length;
  const sha256 = await sha256Hex(bytes);
  try {
    for (let offset = 0; offset < totalBytes; offset += CHUNK_BYTES) {
      const chunk = bytes.subarray(offset, offset + CHUNK_BYTES);
      const chunkSha256 = await sha256Hex(chunk);
      const chunkBase64 = bytesToBase64(chunk);
      const { writtenBytes } = await bridge.stageMediaChunk({ ...place, offset, chunkBase64, chunkSha256 });
      if (writtenBytes !== offset + chunk.length) throwCoded('MEDIA_INTEGRITY_MISMATCH');
    }
    const hasFittingPreview = previewBytes?.length && previewBytes.length <= MAX_PREVIEW_BYTES;
    const stored = await bridge.commitMedia({
      ...place,
      totalBytes,
      sha256,
      ...(hasFittingPreview && { previewBase64: bytesToBase64(previewBytes) }),
    });
    if (stored.mediaId !== mediaId || stored.byteSize !== totalBytes || stored.sha256 !== sha256) {
      throwCoded('MEDIA_INTEGRITY_MISMATCH');
    }
    return { sha256, size: stored.byteSize, hasPreview: stored.hasPreview };
  } catch (failure) {
    // if this fails, the shell deletes the chunks when the app starts next
    await bridge.discardMediaStaging(place).catch(() => {});
    throw failure;
  }
}
