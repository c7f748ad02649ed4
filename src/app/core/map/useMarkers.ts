import type { Map as LeafletMap } from 'leaflet';
import { useEffect, useRef } from 'react';
import { type MapPlace, type MarkerLook, MarkersInView } from './MarkersInView';

/** Draws the places on the map. They are looked at again whenever `places` or `lookOf` is another one. */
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

  // biome-ignore lint/correctness/useExhaustiveDependencies: another map has other markers
  useEffect(() => markers.current?.show(places, lookOf), [map, places, lookOf]);
}
