import { type RefCallback, useCallback, useState } from 'react';

const MIN_HEIGHT = 220;

/** The page's margin below the map, in pixels. */
const MARGIN = 16;

/** Returns a ref for the map, and the height that fills the screen down to the navigation bar. */
export function usePhoneMapHeight(): [RefCallback<HTMLElement>, number] {
  const [height, setHeight] = useState(400);
  const measured = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const measure = () => setHeight(measureAvailableMapHeight(element));
    // the page's height changes when notices appear above the map
    const page = new ResizeObserver(measure);
    page.observe(document.body);
    const windows = [window, window.visualViewport];
    for (const seen of windows) seen?.addEventListener('resize', measure);
    return () => {
      page.disconnect();
      for (const seen of windows) seen?.removeEventListener('resize', measure);
    };
  }, []);
  return [measured, height];
}

function measureAvailableMapHeight(element: HTMLElement): number {
  const navigation = document.querySelector<HTMLElement>('[data-testid="mobile-bottom-nav"]');
  // in low windows, the navigation bar is below the page and covers nothing
  const isOver = navigation && getComputedStyle(navigation).position === 'sticky';
  const bottom =
    (window.visualViewport?.height ?? window.innerHeight) - (isOver ? navigation.offsetHeight : 0);
  const top = element.getBoundingClientRect().top + window.scrollY;
  return Math.max(MIN_HEIGHT, Math.floor(bottom - top - MARGIN));
}
