import { startTransition, useEffect, useState } from 'react';

/** Estimated height of the smallest question in pixels. */
const LEAST_HEIGHT = 150;
const STEP = 10;
/** Milliseconds without typing until more questions are rendered. */
const PAUSE = 250;

/**
 * Returns how many of `total` questions to render: one screenful at first, then more in small steps, so that a long
 * form can be used at once. Typing delays the next step. In the end it returns `Infinity`.
 */
export function useGrowingCount(total: number): number {
  const [atOnce] = useState(() => Math.ceil(window.innerHeight / LEAST_HEIGHT));
  const [drawn, setDrawn] = useState(atOnce);
  useEffect(() => {
    if (drawn === Number.POSITIVE_INFINITY) return;
    const next = drawn < total ? drawn + STEP : Number.POSITIVE_INFINITY;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const drawSoon = (wait: number) => {
      clearTimeout(timer);
      timer = setTimeout(() => startTransition(() => setDrawn(next)), wait);
    };
    const letTypeFirst = () => drawSoon(PAUSE);
    // renders the next step only after the last one is on the screen, so that the page can react to touches in between
    const frame = requestAnimationFrame(() => drawSoon(drawn === atOnce ? PAUSE : 0));
    addEventListener('input', letTypeFirst);
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
      removeEventListener('input', letTypeFirst);
    };
  }, [drawn, atOnce, total]);
  return drawn;
}
