/*
 * Checks how chosen files are sorted into photos and other files, and which ids their uploads get.
 */
import { expect, test } from 'vitest';
import { attachmentKindOf, createPendingUploads } from './pendingUploads';

// Either the MIME type or the last extension is enough for a photo, so foto.png.pdf isn't one.
test.each([
  ['foto.JPG', '', 'FOTO'],
  ['IMG_1', 'image/heic', 'FOTO'],
  ['relatorio.pdf', 'application/pdf', 'ARQUIVO'],
  ['foto.png.pdf', '', 'ARQUIVO'],
])('an attached file %s of type "%s" is stored as %s', (name, type, kind) => {
  expect(attachmentKindOf({ name, type })).toBe(kind);
});

test('files that were selected together share an operation id, but each has its own upload id', () => {
  const files = ['a.pdf', 'b.jpg'].map((name) => new File([], name));
  const uploads = [...createPendingUploads(files), ...createPendingUploads(files)];
  expect(new Set(uploads.map(({ id }) => id)).size).toBe(4);
  // The third upload comes from the second call, so its operation differs.
  const [first, second, third] = uploads.map(({ operationId }) => operationId);
  expect(second).toBe(first);
  expect(third).not.toBe(first);
});
