/** Detects the gesture that reloads a list: dragging it straight down from its very top. */

export interface TouchPoint {
  x: number;
  y: number;
}

const MAX_DISTANCE = 84;

/** Elements in which dragging does something else than reload the list. */
const DRAGGABLE_ELEMENTS = [
  'input',
  'textarea',
  'select',
  '[contenteditable="true"]',
  '.leaflet-container',
  '[data-pull-ignore]',
  '[role="dialog"]',
  '.MuiDrawer-root',
].join();

export const canPullToRefreshFrom = (touched: EventTarget) =>
  !(touched instanceof Element && touched.closest(DRAGGABLE_ELEMENTS) !== null);

/** Whether neither the page nor any element around the touched one is scrolled down. */
export function isScrolledToTop(touched: EventTarget): boolean {
  for (let element = touched as Element | null; element instanceof Element; element = element.parentElement) {
    if (element.scrollHeight > element.clientHeight + 2 && element.scrollTop > 2) return false;
  }
  return window.scrollY <= 2;
}

/** Returns how far the list follows the finger, in pixels. Null if the finger has moved up or to the side. */
export function pullDistance(start: TouchPoint, point: TouchPoint): number | null {
  const down = point.y - start.y;
  if (down < -12 || Math.abs(point.x - start.x) > 48) return null;
  return Math.min(MAX_DISTANCE, Math.max(0, Math.round((down - 10) * 0.45)));
}

/** Whether the list reloads if the finger is lifted at `end`. */
export const isPullLongEnough = (start: TouchPoint, end: TouchPoint) =>
  end.y - start.y >= 72 && Math.abs(end.x - start.x) <= 36;
