import { DivIcon } from 'leaflet';

/** A disc with a number. It stands for many places, so its colour says nothing of any. `MapArea` knows its look. */
export function clusterIcon(count: number): DivIcon {
  return new DivIcon({ className: 'tovalin-cluster', iconSize: [40, 40], html: String(count) });
}
