import { useLayoutEffect, useRef, useState } from 'react';

/**
 * Returns a function that never changes but calls the newest version of the given one, so that memoised components
 * don't re-render.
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
