/*
 * Checks the names given to stored photos and the Portuguese phrase for added files.
 */
import { expect, test } from 'vitest';
import { filesAddedPhrase, photoFileName } from './draftFiles';

test.each([
  ['IMG_1.HEIC', 'image/jpeg', 'IMG_1.HEIC.jpg'],
  [' fachada.JPEG ', 'image/png', 'fachada.JPEG'],
  ['', 'image/png', 'foto.png'],
  [null, 'image/webp', 'foto.webp'],
])('stores a photo with the name %j and the type %s as %s', (name, mime, expected) => {
  expect(photoFileName(name, mime)).toBe(expected);
});

test('filesAddedPhrase uses the singular for one file, and the plural for two', () => {
  expect([1, 2].map(filesAddedPhrase)).toEqual(['1 arquivo foi adicionado', '2 arquivos foram adicionados']);
});
