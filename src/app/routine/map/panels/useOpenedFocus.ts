import { useEffect, useRef } from 'react';

/**
 * Whatever was pressed to open something is often gone with the panel of before. So reading and the keyboard go on in
 * the element that gets this reference, from its top. `known` is what need not be announced when the panel appears.
 */
export function useOpenedFocus(openedKey: string, known?: string) {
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
