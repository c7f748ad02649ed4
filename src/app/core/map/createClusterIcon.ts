import { DivIcon } from 'leaflet';

/** A circle with the number of places. Its colour is neutral, as their statuses may differ. Styled in `MapArea`. */
export function createClusterIcon(count: number): DivIcon {
  return new DivIcon({ className: 'tovalin-cluster', iconSize: [40, 40], html: String(count) });
}
