/**
 * Time to store a photo on the phone, compared with the unavoidable hash and copy. Most of the rest is base64 encoding,
 * which newer web views have natively, unlike this Node.js: they take about twice the unavoidable time.
 */
import type { MediaOperations } from '../../src/native/tovalinOffline';
import { stageNativeMedia } from '../../src/offline/media/nativeStaging';
import { sha256Hex } from '../../src/text/data/digests';
import { measureFastest } from '../timing';

const PHOTO_BYTES = 10 * 1_048_576;
const ROUNDS = 30;

export async function run() {
  const bytes = Uint8Array.from({ length: PHOTO_BYTES }, (_, index) => (index * 7_919) >> 3);
  const sha256 = await sha256Hex(bytes);
  const mediaId = 'photo';
  // accepts chunks immediately, so that only the pages' work is measured
  const phone: Pick<MediaOperations, 'stageMediaChunk' | 'commitMedia' | 'discardMediaStaging'> = {
    stageMediaChunk: async ({ offset }) => ({ writtenBytes: Math.min(offset + 524_288, PHOTO_BYTES) }),
    commitMedia: async () => ({ mediaId, byteSize: PHOTO_BYTES, sha256, hasPreview: false }),
    discardMediaStaging: async () => {},
  };
  const scope = { serverId: 'server', usuarioId: 'ana', empresaId: 'portal' };

  const bare = await measureFastest(ROUNDS, async () => [await sha256Hex(bytes), bytes.slice()]);
  const staging = await measureFastest(ROUNDS, () => stageNativeMedia(phone, scope, { mediaId, bytes }));
  return [
    {
      name: 'Staging a photo of 10 MB, against the bare digest and copy of its bytes',
      value: `${(staging / bare).toFixed(1)} times (${staging.toFixed(0)} ms)`,
    },
  ];
}
