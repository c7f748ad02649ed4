import { type RefCallback, useCallback, useState } from 'react';

/** Returns a ref for an element over the map, and the height that it covers at the map's lower edge. */
export function useMapOverlayHeight(): [RefCallback<HTMLElement>, number] {
  const [height, setHeight] = useState(0);
  const cover = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const size = new ResizeObserver(() => {
      const map = element.offsetParent;
      if (map) setHeight(map.clientHeight - element.offsetTop);
    });
    size.observe(element);
    return () => {
      size.disconnect();
      setHeight(0);
    };
  }, []);
  return [cover, height];
}
