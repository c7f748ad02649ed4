import { expect, test } from 'vitest';
import { filesAddedPhrase, photoFileName } from './draftFiles';

test.each([
  ['IMG_1.HEIC', 'image/jpeg', 'IMG_1.HEIC.jpg'],
  [' fachada.JPEG ', 'image/png', 'fachada.JPEG'],
  ['', 'image/png', 'foto.png'],
  [null, 'image/webp', 'foto.webp'],
])('a photo called %s of type %s is stored as %s', (name, mime, expected) => {
  expect(photoFileName(name, mime)).toBe(expected);
});

test('one file and several', () => {
  expect([1, 2].map(filesAddedPhrase)).toEqual(['1 arquivo foi adicionado', '2 arquivos foram adicionados']);
});
