import { startTransition, useEffect, useState } from 'react';

/** Pixels: about what the smallest question takes. */
const LEAST_HEIGHT = 150;
const STEP = 10;
/** Milliseconds in which somebody who has just opened the form, or typed a letter, may type the next one. */
const PAUSE = 250;

/**
 * How many of `total` things to draw: the first screenful at once, the others in small steps behind it, so that a form
 * of hundreds of questions can be used at once. Whoever types goes first. When all are drawn, so is whatever comes later.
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
    // each step waits until the one before is on the screen, and between them the page can react to a touch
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
