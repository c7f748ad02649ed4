/*
 * Checks that unusable map settings give way to defaults, while usable ones are tidied.
 */
import { expect, test } from 'vitest';
import { readMapTileConfig } from './buildSettings';

test('uses the public map tiles if the map settings are invalid', () => {
  // This address lacks `{x}` and `{y}`, and "far" is no number.
  const broken = readMapTileConfig({
    VITE_MAP_TILE_URL: 'https://tiles.example/{z}',
    VITE_MAP_TILE_MAX_ZOOM: 'far',
  });
  expect(broken).toMatchObject({ isDefaultProvider: true, maxZoom: 19 });
  expect(broken.tileUrl).toContain('openstreetmap');

  const tileUrl = 'https://tiles.example/{z}/{x}/{y}.png';
  // The leading space is trimmed; 30.5 is rounded down to 30, then capped at 22.
  expect(
    readMapTileConfig({ VITE_MAP_TILE_URL: ` ${tileUrl}`, VITE_MAP_TILE_MAX_ZOOM: '30.5' }),
  ).toMatchObject({
    tileUrl,
    isDefaultProvider: false,
    maxZoom: 22,
  });
});
