import { type DivIcon, type LayerGroup, type Map as LeafletMap, Marker } from 'leaflet';
import type { Coordinates } from '../../../form/positions/distances';

interface MarkerLook {
  icon: DivIcon;
  /** Its tooltip, and its name for those who can't see the map. */
  title: string;
}

/** With the keyboard a marker is pressed like any button: whoever listens to its `click` need not care. */
export function placeMarker(
  layer: LeafletMap | LayerGroup,
  { latitude, longitude }: Coordinates,
  look: MarkerLook,
): Marker {
  const marker = new Marker([latitude, longitude], look).addTo(layer);
  const element = marker.getElement();
  element?.addEventListener('keydown', (event) => {
    if (event.key !== 'Enter' && event.key !== ' ') return;
    event.preventDefault();
    element.click();
  });
  return marker;
}
