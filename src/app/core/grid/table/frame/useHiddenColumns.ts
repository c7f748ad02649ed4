import { type RefObject, useEffect } from 'react';

/**
 * Tells the element around a scrolling table, by `data-more-left` and `data-more-right`, where columns are out of
 * sight. No state: that would draw the table anew while it is scrolled.
 */
export function useHiddenColumns(container: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const element = container.current;
    const table = element?.querySelector('table');
    if (!element || !table) return;
    const tell = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element;
      element.parentElement?.toggleAttribute('data-more-left', scrollLeft > 1);
      element.parentElement?.toggleAttribute('data-more-right', scrollLeft + clientWidth < scrollWidth - 1);
    };
    const observer = new ResizeObserver(tell);
    observer.observe(element);
    observer.observe(table);
    element.addEventListener('scroll', tell, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', tell);
    };
  }, [container]);
}
