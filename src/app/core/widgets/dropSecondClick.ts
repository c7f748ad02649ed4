import type { MouseEvent } from 'react';

/**
 * As `onClickCapture`, for whatever moves or goes away when it is clicked: the second click of a double click would land
 * on what has taken its place.
 */
export function dropSecondClick(event: MouseEvent): void {
  if (event.detail > 1) event.stopPropagation();
}
