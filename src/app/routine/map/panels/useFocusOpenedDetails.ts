import { useEffect, useRef } from 'react';

/**
 * Returns a ref for the details panel. When another target or cluster is opened, the panel scrolls to the top and gets
 * the focus, as the pressed control may be gone. `known` is the key for which the first render doesn't do so.
 */
export function useFocusOpenedDetails(openedKey: string, known?: string) {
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
