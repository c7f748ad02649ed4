import type { FitBoundsOptions, LatLngTuple, Map as LeafletMap } from 'leaflet';
import type { Coordinates } from '../../../form/positions/distances';

interface FitOptions extends Omit<FitBoundsOptions, 'padding'> {
  /** Zoom for a single point, which has no bounds to fit. */
  singlePointZoom: number;
  /** Space around the points in pixels. */
  padding: number;
  /** Replace `padding` above and below the points, where something covers the map. */
  paddingAbove?: number;
  paddingBelow?: number;
}

/** Moves the map so that all points are visible. Without points, it doesn't move. */
export function fitMapToPoints(
  map: LeafletMap,
  points: readonly Coordinates[],
  {
    singlePointZoom,
    padding,
    paddingAbove = padding,
    paddingBelow = padding,
    maxZoom = 14,
    animate,
  }: FitOptions,
) {
  const [first, ...others] = points.map(({ latitude, longitude }): LatLngTuple => [latitude, longitude]);
  if (!first) return;
  if (others.length === 0) map.setView(first, singlePointZoom, { animate });
  else {
    map.fitBounds([first, ...others], {
      paddingTopLeft: [padding, paddingAbove],
      paddingBottomRight: [padding, paddingBelow],
      maxZoom,
      animate,
    });
  }
}
