import { type DivIcon, type LayerGroup, type Map as LeafletMap, Marker } from 'leaflet';
import type { Coordinates } from '../../../form/positions/distances';

interface MarkerOptions {
  icon: DivIcon;
  /** Tooltip, and name for screen readers. */
  title: string;
}

/** Adds a marker to the map. Enter and Space trigger its `click` event, as on a button. */
export function addMarker(
  layer: LeafletMap | LayerGroup,
  { latitude, longitude }: Coordinates,
  options: MarkerOptions,
): Marker {
  const marker = new Marker([latitude, longitude], options).addTo(layer);
  const element = marker.getElement();
  element?.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    element.click();
  });
  return marker;
}
