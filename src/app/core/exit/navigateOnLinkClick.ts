import type { MouseEvent } from 'react';

/** Click handler of a link: calls `go` instead of opening the address, as `go` may first ask about unsaved edits. */
export function navigateOnLinkClick(event: MouseEvent, go: () => void): void {
  // with these keys the browser opens the link in another tab or window
  if (event.ctrlKey || event.metaKey || event.shiftKey || event.altKey) return;
  event.preventDefault();
  go();
}
