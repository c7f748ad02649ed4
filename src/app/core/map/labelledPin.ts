import { DivIcon } from 'leaflet';

/**
 * A pin with words over it, whose tip stands on the place. `background` may be a gradient, for a pin that stands for
 * two things. `MapArea` knows its look.
 */
export function createMapPinIcon(color: string, label: string, background = color): DivIcon {
  const pin = document.createElement('div');
  const bubble = document.createElement('span');
  const pointer = document.createElement('i');
  // as text: whatever the label holds, it is nothing else
  bubble.textContent = label;
  for (const part of [bubble, pointer]) part.style.background = background;
  pin.append(bubble, pointer);
  return new DivIcon({ className: 'tovalin-map-pin', iconSize: [0, 0], iconAnchor: [0, 0], html: pin });
}
