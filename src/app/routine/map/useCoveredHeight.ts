import { type RefCallback, useCallback, useState } from 'react';

/** How much of the map lies under the element that gets the reference, from the map's lower edge up. */
export function useCoveredHeight(): [RefCallback<HTMLElement>, number] {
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
