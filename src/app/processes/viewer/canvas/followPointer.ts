import type { PointerEvent } from 'react';
import type { Point } from '../../drawing/placement';

/** Less is the trembling of a hand. */
const LEAST_TRAVEL = 5;

interface DragHandlers {
  begin?(): void;
  /** Called with the way from where the pointer was pressed. */
  move(travel: Point): void;
  end?(): void;
}

/** Follows a pointer until it is let go, wherever it goes. What was dragged isn't clicked as well. */
export function followPointer(press: PointerEvent, { begin, move, end }: DragHandlers): void {
  const { pointerId, clientX, clientY } = press;
  const listeners = new AbortController();
  const { signal } = listeners;
  let hasMoved = false;

  function follow(event: globalThis.PointerEvent) {
    if (event.pointerId !== pointerId) return;
    const travel = { x: event.clientX - clientX, y: event.clientY - clientY };
    if (!hasMoved) {
      if (Math.hypot(travel.x, travel.y) < LEAST_TRAVEL) return;
      hasMoved = true;
      begin?.();
    }
    move(travel);
  }
  function stop(event: globalThis.PointerEvent) {
    if (event.pointerId !== pointerId) return;
    listeners.abort();
    end?.();
    if (hasMoved) dropClick();
  }
  window.addEventListener('pointermove', follow, { signal });
  window.addEventListener('pointerup', stop, { signal });
  window.addEventListener('pointercancel', stop, { signal });
}

/** The browser sends one right after the pointer is let go. What is pressed anew, however soon, is clicked. */
function dropClick(): void {
  const listeners = new AbortController();
  const during = { capture: true, signal: listeners.signal };
  window.addEventListener('click', (event) => event.stopPropagation(), during);
  window.addEventListener('pointerdown', () => listeners.abort(), during);
  setTimeout(() => listeners.abort(), 80);
}
