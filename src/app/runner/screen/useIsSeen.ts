import { useEffect, useState } from 'react';

/** Milliseconds. The second of two quick taps lands on the next page's button, which may finish the form. */
const A_LOOK = 500;

/** Whether a page that was turned to has been on the screen for long enough to be meant by a press. */
export function useIsSeen(pageIndex: number): boolean {
  const [seen, setSeen] = useState(pageIndex);
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => setSeen(pageIndex), A_LOOK);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [pageIndex]);
  return seen === pageIndex;
}
