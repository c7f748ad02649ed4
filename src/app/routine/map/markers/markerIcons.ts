/*
 * Draws a target's pin as HTML with inline status colours and a count, while the style object
 * gives the parts their shape and position through shared class names, so a renamed class has to
 * change in both.
 */
import { DivIcon } from 'leaflet';
import type { RoutineMapTab } from '../work/mapItems';
import type { MapTarget } from '../work/mapTargets';
import { mapStatusSegments, markerFill } from './statusSegments';

/** Marker of a target, with the number of its items and the colours of their statuses. */
export function targetMarkerIcon({ items }: MapTarget, isSelected: boolean, tab: RoutineMapTab): DivIcon {
  const segments = mapStatusSegments(items, tab);
  // Sums the segments instead of taking `items.length`, so an item whose status isn't open in this
  // tab is not counted.
  const count = segments.reduce((sum, segment) => sum + segment.count, 0);
  const paint = `style="background:${markerFill(segments)}"`;
  // The anchor marks the pin's tip: x 21 is half of the width 42, and the rotated tail, centred at
  // x 21 and y 37, ends near y 47.
  return new DivIcon({
    className: isSelected ? 'tovalin-work-pin is-selected' : 'tovalin-work-pin',
    iconSize: [42, 50],
    iconAnchor: [21, 48],
    html: `<i class="tail" ${paint}></i><i class="body" ${paint}></i><b>${count}</b>`,
  });
}

export const TARGET_MARKER_STYLE = {
  '& .tovalin-work-pin': {
    '& .body': {
      position: 'absolute',
      inset: '2px 2px auto',
      height: 38,
      border: '2px solid #fff',
      borderRadius: '50%',
      boxShadow: '0 2px 6px rgb(0 0 0 / 45%)',
    },
    '&.is-selected .body': { outline: '3px solid #ffb300' },
    '& .tail': {
      position: 'absolute',
      left: 14,
      top: 30,
      width: 14,
      height: 14,
      transform: 'rotate(45deg)',
      boxShadow: '2px 2px 4px rgb(0 0 0 / 30%)',
    },
    '& b': {
      position: 'absolute',
      left: 21,
      top: 21,
      transform: 'translate(-50%, -50%)',
      minWidth: 22,
      height: 22,
      px: '4px',
      borderRadius: '11px',
      bgcolor: '#fff',
      color: '#111827',
      lineHeight: '22px',
      textAlign: 'center',
    },
  },
} as const;
