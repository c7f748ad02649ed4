import { useEffect, useRef } from 'react';

/**
 * Returns a ref for the details panel, which scrolls to the top and gets the focus when something else is opened: the
 * pressed control may be gone. `known` is the key that gets no focus on the first render.
 */
export function useFocusOnOpen(openedKey: string, known?: string) {
  const panel = useRef<HTMLDivElement>(null);
  const lastKey = useRef(known);
  useEffect(() => {
    if (lastKey.current === openedKey) return;
    lastKey.current = openedKey;
    panel.current?.scrollTo(0, 0);
    panel.current?.focus({ preventScroll: true });
  }, [openedKey]);
  return panel;
}
