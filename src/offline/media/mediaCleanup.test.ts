/*
 * Releases the same two camera photos three times through a fake phone that records each request
 * and can refuse one id.
 */
import { expect, test } from 'vitest';
import type { PackageMediaItem } from '../../form/records/uploadRecords';
import { randomUuid } from '../../text/data/identifiers';
import { bindingOf, formOf, uuid } from '../localFirst/testWork';
import { releaseCommittedCameraCaptures } from './mediaCleanup';

test('deletes the camera’s original of each photo, and retries only deletions that have failed', async () => {
  const items = ['first', 'second'].map((media_id) => {
    return { tipo: 'FOTO', media_id, name: `tovalin-camera-${randomUuid()}.jpg` } as PackageMediaItem;
  });
  const binding = await bindingOf(uuid(1), formOf());
  let failing = 'second';
  const requested: string[] = [];
  const phone = {
    releaseCameraCapture: async ({ mediaId }: { mediaId: string }) => {
      requested.push(mediaId);
      if (mediaId === failing) throw new Error('MEDIA_NOT_FOUND');
    },
    purgeMedia: async () => {},
  };
  const release = () => releaseCommittedCameraCaptures(phone, binding, items);
  await release();
  failing = '';
  await release();
  await release();
  // The first run asks for both, and `second` fails. The second run asks for `second` alone, as
  // only successes are remembered. The third finds both ids remembered and asks for nothing.
  expect(requested).toEqual(['first', 'second', 'second']);
});
