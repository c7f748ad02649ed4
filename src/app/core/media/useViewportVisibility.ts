import { useCallback, useState } from 'react';

/** Whether an element is in view, or about to be: a page may hold more pictures than a phone has memory for. */
export function useViewportVisibility() {
  const [isVisible, setIsVisible] = useState(false);
  const ref = useCallback((element: Element | null) => {
    if (!element) return;
    if (typeof IntersectionObserver === 'undefined') {
      setIsVisible(true);
      return;
    }
    const look = (entries: IntersectionObserverEntry[]) =>
      setIsVisible(entries.at(-1)?.isIntersecting ?? false);
    const observer = new IntersectionObserver(look, { rootMargin: '80px' });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { ref, isVisible };
}
