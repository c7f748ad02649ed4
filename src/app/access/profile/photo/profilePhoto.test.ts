import { expect, it } from 'vitest';
import { assertProfilePhotoType, profilePhotoOutputSize } from './profilePhoto';

it.each([
  [300, 300, 512],
  [700, 701, 700],
  [900.6, 900.6, 900],
  [2000, 2000, 1024],
])('a frame of %d × %d pixels gives a square of %d', (width, height, side) => {
  expect(profilePhotoOutputSize({ width, height })).toBe(side);
});

it('takes a picture by its declared type, however it is written', () => {
  expect(() => assertProfilePhotoType({ type: 'IMAGE/PNG' })).not.toThrow();
  expect(() => assertProfilePhotoType({ type: 'image/gif' })).toThrow('Use uma imagem JPEG, PNG ou WebP.');
});
