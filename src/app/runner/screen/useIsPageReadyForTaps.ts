import { useEffect, useState } from 'react';

/**
 * Milliseconds for which buttons are disabled after a page change: the second tap of a double tap would hit the next
 * page's button, which may finish the form.
 */
const DOUBLE_TAP_DELAY = 500;

/** Whether the page has been visible for long enough to accept presses. */
export function useIsPageReadyForTaps(pageIndex: number): boolean {
  const [seen, setSeen] = useState(pageIndex);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => setSeen(pageIndex), DOUBLE_TAP_DELAY);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [pageIndex]);
  return seen === pageIndex;
}
