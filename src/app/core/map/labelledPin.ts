import { DivIcon } from 'leaflet';

/**
 * Creates a pin with a label, whose tip marks the place. `background` may be a gradient, for a pin that marks two
 * things. Styled in `MapArea`.
 */
export function createMapPinIcon(color: string, label: string, background = color): DivIcon {
  const pin = document.createElement('div');
  const bubble = document.createElement('span');
  const pointer = document.createElement('i');
  // set as text, so that HTML in a label isn't interpreted
  bubble.textContent = label;
  for (const part of [bubble, pointer]) part.style.background = background;
  pin.append(bubble, pointer);
  return new DivIcon({ className: 'tovalin-map-pin', iconSize: [0, 0], iconAnchor: [0, 0], html: pin });
}
