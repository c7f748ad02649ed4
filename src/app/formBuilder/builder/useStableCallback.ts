import { useLayoutEffect, useRef, useState } from 'react';

/**
 * A function that stays the same from drawing to drawing and does what the newest one would. What is given it need not
 * be drawn again when only the function has changed.
 */
export function useStableCallback<Args extends unknown[]>(
  newest: (...args: Args) => void,
): (...args: Args) => void {
  const latest = useRef(newest);
  useLayoutEffect(() => {
    latest.current = newest;
  });
  const [stable] = useState(
    () =>
      (...args: Args) =>
        latest.current(...args),
  );
  return stable;
}
