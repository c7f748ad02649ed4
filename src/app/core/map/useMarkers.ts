import type { Map as LeafletMap } from 'leaflet';
import { useEffect, useRef } from 'react';
import { type MapPlace, type MarkerLook, MarkersInView } from './MarkersInView';

/** Draws the places on the map. All markers are updated when `places` or `lookOf` changes. */
export function useMarkers<Place extends MapPlace>(
  map: LeafletMap | null,
  places: readonly Place[],
  lookOf: (places: Place[]) => MarkerLook,
  isGathered?: (zoom: number, count: number) => boolean,
) {
  const markers = useRef<MarkersInView<Place> | null>(null);

  useEffect(() => {
    if (!map) return;
    const created = new MarkersInView<Place>(map, isGathered);
    markers.current = created;
    return () => created.remove();
  }, [map, isGathered]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new map needs new markers
  useEffect(() => markers.current?.show(places, lookOf), [map, places, lookOf]);
}
