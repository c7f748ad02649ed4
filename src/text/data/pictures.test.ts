import { expect, test } from 'vitest';
import { withDetectedImageType } from './pictures';

test.each([
  ['a photo under another name', '\xff\xd8\xff\xe0', 'image/heic', 'image/jpeg'],
  ['a picture that is sent as mere bytes', 'RIFF....WEBPVP8 ', 'application/octet-stream', 'image/webp'],
  ['a drawing that could hold a script', '<svg xmlns="http://www.w3.org/2000/svg">', 'image/jpeg', undefined],
  ['nothing at all', '', 'image/png', undefined],
])('%s', async (_, content, type, expected) => {
  const file = new Blob([Uint8Array.from(content, (sign) => sign.charCodeAt(0))], { type });
  expect((await withDetectedImageType(file))?.type).toBe(expected);
});
