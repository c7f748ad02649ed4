import { startTransition, useEffect, useState } from 'react';

/** Pixels: about what the smallest question takes. */
const LEAST_HEIGHT = 150;
const STEP = 10;

/**
 * How many of `total` things to draw: the first screenful at once, the others in small steps behind it, so that a form
 * of hundreds of questions can be used at once. When all are drawn, so is whatever comes later.
 */
export function useGrowingCount(total: number): number {
  const [drawn, setDrawn] = useState(() => Math.ceil(window.innerHeight / LEAST_HEIGHT));
  useEffect(() => {
    if (drawn === Number.POSITIVE_INFINITY) return;
    const next = drawn < total ? drawn + STEP : Number.POSITIVE_INFINITY;
    let timer: ReturnType<typeof setTimeout> | undefined;
    // each step waits until the one before is on the screen, and between them the page can answer a touch
    const frame = requestAnimationFrame(() => {
      timer = setTimeout(() => startTransition(() => setDrawn(next)));
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [drawn, total]);
  return drawn;
}
