import type { FitBoundsOptions, LatLngTuple, Map as LeafletMap } from 'leaflet';
import type { Coordinates } from '../../../form/positions/distances';

interface Fit extends Omit<FitBoundsOptions, 'padding'> {
  /** One point alone has no size that a zoom could follow from. */
  zoomOfOne: number;
  /** Around the points, in pixels. */
  padding: number;
  /** The same above and below them, where something lies over the map. */
  paddingAbove?: number;
  paddingBelow?: number;
}

/** Brings all points into view; without any, the map stays as it is. */
export function fitPoints(
  map: LeafletMap,
  points: readonly Coordinates[],
  { zoomOfOne, padding, paddingAbove = padding, paddingBelow = padding, maxZoom = 14, animate }: Fit,
) {
  const [first, ...others] = points.map(({ latitude, longitude }): LatLngTuple => [latitude, longitude]);
  if (!first) return;
  if (others.length === 0) map.setView(first, zoomOfOne, { animate });
  else {
    map.fitBounds([first, ...others], {
      paddingTopLeft: [padding, paddingAbove],
      paddingBottomRight: [padding, paddingBelow],
      maxZoom,
      animate,
    });
  }
}
