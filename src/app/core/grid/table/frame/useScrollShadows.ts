import { type RefObject, useEffect } from 'react';

/**
 * Sets `data-more-left` and `data-more-right` on the element around a scrolling table, where columns are out of view.
 * Not React state, as scrolling would re-render the table.
 */
export function useScrollShadows(container: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const element = container.current;
    const table = element?.querySelector('table');
    if (!element || !table) return;
    const updateShadows = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element;
      element.parentElement?.toggleAttribute('data-more-left', scrollLeft > 1);
      element.parentElement?.toggleAttribute('data-more-right', scrollLeft + clientWidth < scrollWidth - 1);
    };
    const observer = new ResizeObserver(updateShadows);
    observer.observe(element);
    observer.observe(table);
    element.addEventListener('scroll', updateShadows, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', updateShadows);
    };
  }, [container]);
}
