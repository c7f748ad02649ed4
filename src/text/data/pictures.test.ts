/*
 * Gives `withDetectedImageType` files whose declared type doesn't match their first bytes.
 */
import { expect, test } from 'vitest';
import { withDetectedImageType } from './pictures';

test.each([
  ['a JPEG declared as HEIC', '\xff\xd8\xff\xe0', 'image/heic', 'image/jpeg'],
  ['a WebP declared as plain bytes', 'RIFF....WEBPVP8 ', 'application/octet-stream', 'image/webp'],
  ['an SVG declared as JPEG', '<svg xmlns="http://www.w3.org/2000/svg">', 'image/jpeg', undefined],
  ['an empty file', '', 'image/png', undefined],
])('detects an image’s type by its content: %s is $3', async (_, content, type, expected) => {
  // One byte per character: as a string, '\xff' would become two bytes in UTF-8.
  const file = new Blob([Uint8Array.from(content, (sign) => sign.charCodeAt(0))], { type });
  // A refused file gives null, which `?.` turns into undefined.
  expect((await withDetectedImageType(file))?.type).toBe(expected);
});
