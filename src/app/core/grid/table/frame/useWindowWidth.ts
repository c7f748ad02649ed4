import { type RefObject, useEffect } from 'react';

/** How wide the window is through which a table is seen, for its styles. Until it is measured, a scroll bar counts in. */
export const WINDOW_WIDTH = 'var(--window-width, 100cqw)';

/** Keeps the width measured. `100cqw` alone would lay the table's end under the scroll bar. */
export function useWindowWidth(container: RefObject<HTMLElement | null>) {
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
