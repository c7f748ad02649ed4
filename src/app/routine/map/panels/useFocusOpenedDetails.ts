import { useEffect, useRef } from 'react';

/**
 * Returns a ref for the details panel. When another target or cluster is opened, scrolls the panel to the top and
 * focuses it, as the pressed control may be gone. The first render doesn't do so if `openedKey` is `known`.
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
