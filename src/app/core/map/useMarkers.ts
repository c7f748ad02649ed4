import type { Map as LeafletMap } from 'leaflet';
import { useEffect, useRef } from 'react';
import { type MapPlace, type MarkerContent, MarkersInView } from './MarkersInView';

/** Draws the places on the map. All markers are updated when `places` or `contentOf` changes. */
export function useMarkers<Place extends MapPlace>(
  map: LeafletMap | null,
  places: readonly Place[],
  contentOf: (places: Place[]) => MarkerContent,
  shouldCluster?: (zoom: number, count: number) => boolean,
) {
  const markers = useRef<MarkersInView<Place> | null>(null);

  useEffect(() => {
    if (!map) return;
    const created = new MarkersInView<Place>(map, shouldCluster);
    markers.current = created;
    return () => created.removeMarkers();
  }, [map, shouldCluster]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new map needs new markers
  useEffect(() => markers.current?.showPlaces(places, contentOf), [map, places, contentOf]);
}
