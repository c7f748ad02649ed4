/*
 * Checks the limits of the photo's output size and which file types are accepted.
 */
import { expect, it } from 'vitest';
import { assertProfilePhotoType, profilePhotoOutputSize } from './profilePhoto';

// In order: raised to the minimum, shorter side used, fraction cut off, lowered to the maximum.
it.each([
  [300, 300, 512],
  [700, 701, 700],
  [900.6, 900.6, 900],
  [2000, 2000, 1024],
])('crops an area of %d × %d pixels to a square photo of %d pixels', (width, height, side) => {
  expect(profilePhotoOutputSize({ width, height })).toBe(side);
});

it('accepts a profile photo of the type IMAGE/PNG, but refuses a GIF', () => {
  expect(() => assertProfilePhotoType({ type: 'IMAGE/PNG' })).not.toThrow();
  expect(() => assertProfilePhotoType({ type: 'image/gif' })).toThrow('Use uma imagem JPEG, PNG ou WebP.');
});
