import type { MouseEvent } from 'react';

/** For a link that leads on by `go`, which may ask about unsaved edits first. */
export function followLink(event: MouseEvent, go: () => void): void {
  // a click that asks for another tab or window is the browser's
  if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
  event.preventDefault();
  go();
}
