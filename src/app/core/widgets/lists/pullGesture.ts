/** When a drag of the finger means "renew this list": only straight down, and only from the very top. */

export interface TouchPoint {
  x: number;
  y: number;
}

const MAX_DISTANCE = 84;

/** Dragging these has a meaning of its own. */
const OWN_DRAG = [
  'input',
  'textarea',
  'select',
  '[contenteditable="true"]',
  '.leaflet-container',
  '[data-pull-ignore]',
  '[role="dialog"]',
  '.MuiDrawer-root',
].join();

export const isPullable = (touched: EventTarget) =>
  !(touched instanceof Element && touched.closest(OWN_DRAG) !== null);

/** Nothing around the touched element, nor the page itself, is scrolled down. */
export function isAtTop(touched: EventTarget): boolean {
  for (let element = touched as Element | null; element instanceof Element; element = element.parentElement) {
    if (element.scrollHeight > element.clientHeight + 2 && element.scrollTop > 2) return false;
  }
  return window.scrollY <= 2;
}

/** How far the list seems to follow the finger, in pixels. Null once the finger has gone another way. */
export function pullDistance(start: TouchPoint, point: TouchPoint): number | null {
  const down = point.y - start.y;
  if (down < -12 || Math.abs(point.x - start.x) > 48) return null;
  return Math.min(MAX_DISTANCE, Math.max(0, Math.round((down - 10) * 0.45)));
}

/** Whether a finger that lets go here has asked for new rows. */
export const isPull = (start: TouchPoint, end: TouchPoint) =>
  end.y - start.y >= 72 && Math.abs(end.x - start.x) <= 36;
