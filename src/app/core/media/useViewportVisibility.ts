import { useCallback, useState } from 'react';

/**
 * Whether an element is in the viewport or close to it. Used to load images lazily, as a page may have more than fit in
 * a phone's memory.
 */
export function useViewportVisibility() {
  const [isVisible, setIsVisible] = useState(false);
  const ref = useCallback((element: Element | null) => {
    if (!element) return;
    if (typeof IntersectionObserver === 'undefined') {
      setIsVisible(true);
      return;
    }
    const updateVisibility = (entries: IntersectionObserverEntry[]) =>
      setIsVisible(entries.at(-1)?.isIntersecting ?? false);
    const observer = new IntersectionObserver(updateVisibility, { rootMargin: '80px' });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { ref, isVisible };
}
