import { type RefObject, useEffect } from 'react';

/** CSS length: visible width of a table's container. Until it has been measured, it includes the scroll bar. */
export const VIEWPORT_WIDTH = 'var(--window-width, 100cqw)';

/**
 * Measures the visible width of a table's container: with `100cqw` alone, the scroll bar would cover the table's end.
 */
export function useTableViewportWidth(container: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const element = container.current;
    if (!element) return;
    const observer = new ResizeObserver(() =>
      element.style.setProperty('--window-width', `${element.clientWidth}px`),
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, [container]);
}
