import type { PointerEvent } from 'react';
import type { Point } from '../../drawing/placement';

/** Pixels that a pointer must move before it counts as a drag. */
const DRAG_THRESHOLD = 5;

interface DragHandlers {
  begin?(): void;
  /** Receives the distance from where the pointer was pressed. */
  move(travel: Point): void;
  end?(): void;
}

/** Tracks a pointer until it is released, even outside the element. The click after a drag is ignored. */
export function trackDrag(press: PointerEvent, { begin, move, end }: DragHandlers): void {
  const { pointerId, clientX, clientY } = press;
  const listeners = new AbortController();
  const { signal } = listeners;
  let hasMoved = false;

  function follow(event: globalThis.PointerEvent) {
    if (event.pointerId !== pointerId) return;
    const travel = { x: event.clientX - clientX, y: event.clientY - clientY };
    if (!hasMoved) {
      if (Math.hypot(travel.x, travel.y) < DRAG_THRESHOLD) return;
      hasMoved = true;
      begin?.();
    }
    move(travel);
  }
  function stop(event: globalThis.PointerEvent) {
    if (event.pointerId !== pointerId) return;
    listeners.abort();
    end?.();
    if (hasMoved) ignoreNextClick();
  }
  window.addEventListener('pointermove', follow, { signal });
  window.addEventListener('pointerup', stop, { signal });
  window.addEventListener('pointercancel', stop, { signal });
}

/** Ignores the click that browsers send after a drag, but not the next one, however soon it comes. */
function ignoreNextClick(): void {
  const listeners = new AbortController();
  const during = { capture: true, signal: listeners.signal };
  window.addEventListener('click', (event) => event.stopPropagation(), during);
  window.addEventListener('pointerdown', () => listeners.abort(), during);
  setTimeout(() => listeners.abort(), 80);
}
