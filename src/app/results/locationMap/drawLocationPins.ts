/*
 * Draws the start and finish pins into a Leaflet layer, with popups built from DOM nodes. The
 * separate pins are drawn first, because their overlap is measured from their boxes on the screen.
 * If the boxes are too close, the layer is cleared and one pin takes their place, halfway between
 * the points. The result depends on the zoom, so the caller has to draw again after each zoom.
 */
import { type LayerGroup, type Marker, type PopupOptions, point } from 'leaflet';
import { formatDistance, haversineDistanceMeters } from '../../../form/positions/distances';
import { formatDateTimeWithSeconds } from '../../../text/time/deviceDateTime';
import { addMarker } from '../../core/map/addMarker';
import { createMapPinIcon } from '../../core/map/labelledPin';
import type { MapCapturePoint } from './captures';

export interface Capture {
  /** Text on the pin. */
  label: string;
  /** Title of the pin's popup. */
  heading: string;
  color: string;
  point: MapCapturePoint;
}

/**
 * The map's legend shows this entry instead of the captures while the pins are combined.
 */
export const COMBINED_PIN = { label: 'Início e Finalização', color: '#5e35b1' };

/**
 * Draws a pin for each capture, or a combined one if they would overlap at this zoom. Returns whether they are
 * combined.
 */
export function drawLocationPins(layer: LayerGroup, captures: readonly Capture[]): boolean {
  layer.clearLayers();
  const pins = captures.map(({ label, color, point, ...capture }) =>
    addMarker(layer, point, { icon: createMapPinIcon(color, label), title: label }).bindPopup(
      buildPinPopup([buildPinTexts({ ...capture, point })]),
      POPUP,
    ),
  );
  // With fewer than two captures there is nothing to combine, so the pins drawn above stay.
  const [start, finish] = captures;
  if (!start || !finish || !doBoxesOverlap(pins.map(getPinBox))) return false;

  layer.clearLayers();
  const gradient = `linear-gradient(135deg, ${start.color} 0%, ${finish.color} 100%)`;
  // For latitudes -23.000 and -23.002, the pin is placed at -23.001.
  const middle = {
    latitude: (start.point.latitude + finish.point.latitude) / 2,
    longitude: (start.point.longitude + finish.point.longitude) / 2,
  };
  const icon = createMapPinIcon(COMBINED_PIN.color, COMBINED_PIN.label, gradient);
  addMarker(layer, middle, { icon, title: COMBINED_PIN.label }).bindPopup(
    buildPinPopup([
      buildPinTexts(start),
      buildPinTexts(finish),
      buildDistanceTexts(start.point, finish.point),
    ]),
    { ...POPUP, minWidth: 210 },
  );
  return true;
}

/** Places the popup above the pin. */
const POPUP: PopupOptions = { offset: point(0, -32), maxWidth: 240 };

const getPinBox = (pin: Marker) => pin.getElement()?.firstElementChild?.getBoundingClientRect();

/**
 * In screen pixels: pins that are closer than this count as overlapping.
 */
const GAP = 4;

/**
 * Boxes are apart if there is enough room on either axis. If one ends at 100 and the other starts
 * at 104, they are beside each other; at 103 they overlap, unless one is above the other. A pin
 * without an element has no box and counts as apart.
 */
function doBoxesOverlap([one, other]: (DOMRect | undefined)[]): boolean {
  if (!one || !other) return false;
  const isBeside = one.left - GAP >= other.right || one.right + GAP <= other.left;
  const isAbove = one.top - GAP >= other.bottom || one.bottom + GAP <= other.top;
  return !isBeside && !isAbove;
}

type Line = string | HTMLElement;

/**
 * Unknown values become empty texts, which `buildPinPopup` leaves out. An accuracy of 12.4 is
 * shown as “±12 m”; null or a negative one is not shown.
 */
function buildPinTexts({ heading, point }: Pick<Capture, 'heading' | 'point'>): Line[] {
  const { latitude, longitude, accuracy, timestamp } = point;
  const time = formatDateTimeWithSeconds(timestamp);
  return [
    createBoldText(heading),
    `Lat: ${latitude.toFixed(6)}, Long: ${longitude.toFixed(6)}`,
    accuracy !== null && accuracy >= 0 ? `Precisão: ±${Math.round(accuracy)} m` : '',
    time && `Capturada em: ${time}`,
  ];
}

/**
 * Below one metre, or without a distance, the list is empty, so the popup gets neither the line
 * nor a rule above it.
 */
function buildDistanceTexts(start: MapCapturePoint, finish: MapCapturePoint): Line[] {
  const meters = haversineDistanceMeters(start.latitude, start.longitude, finish.latitude, finish.longitude);
  const distance = document.createElement('span');
  distance.append('Distância entre capturas: ', createBoldText(formatDistance(meters) ?? ''));
  return meters !== null && meters >= 1 ? [distance] : [];
}

function createBoldText(text: string): HTMLElement {
  const element = document.createElement('strong');
  element.append(text);
  return element;
}

/** Uses text nodes, as the Portal's own words could contain HTML. */
function buildPinPopup(parts: Line[][]): HTMLElement {
  const content = document.createElement('div');
  for (const lines of parts.filter(({ length }) => length > 0)) {
    if (content.hasChildNodes()) content.append(document.createElement('hr'));
    for (const line of lines.filter(Boolean)) {
      const row = document.createElement('div');
      row.append(line);
      content.append(row);
    }
  }
  return content;
}
