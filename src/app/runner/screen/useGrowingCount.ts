import { startTransition, useEffect, useState } from 'react';

const FIRST = 12;
const STEP = 12;

/**
 * How many of `total` things to draw: the first screenful at once, the others in small steps behind it, so that a form
 * of hundreds of questions can be used at once.
 */
export function useGrowingCount(total: number): number {
  const [count, setCount] = useState(FIRST);
  useEffect(() => {
    if (count >= total) return;
    // between two steps the page can answer a touch
    const timer = setTimeout(() => startTransition(() => setCount(count + STEP)), 16);
    return () => clearTimeout(timer);
  }, [count, total]);
  return count;
}
