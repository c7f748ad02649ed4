import { type RefCallback, useCallback, useState } from 'react';

const LEAST = 220;

/** The page's own margin below the map. */
const MARGIN = 16;

/** A phone's map reaches down to the navigation, whatever stands above it. */
export function usePhoneMapHeight(): [RefCallback<HTMLElement>, number] {
  const [height, setHeight] = useState(400);
  const measured = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const measure = () => setHeight(roomFor(element));
    // whatever appears above the map makes the page longer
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

function roomFor(element: HTMLElement): number {
  const navigation = document.querySelector<HTMLElement>('[data-testid="mobile-bottom-nav"]');
  // in a low window it stands below the page instead of over it
  const isOver = navigation && getComputedStyle(navigation).position === 'sticky';
  const bottom =
    (window.visualViewport?.height ?? window.innerHeight) - (isOver ? navigation.offsetHeight : 0);
  const top = element.getBoundingClientRect().top + window.scrollY;
  return Math.max(LEAST, Math.floor(bottom - top - MARGIN));
}
