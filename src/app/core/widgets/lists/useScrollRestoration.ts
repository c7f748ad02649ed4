import { useEffectEvent, useLayoutEffect, useState } from 'react';

export interface SeenRow {
  /** Key of the row in its `VirtualList`. */
  key: string;
  /** Pixels below the top of the window. */
  top: number;
}

/** Rows that were visible when a list was left, by the name of the list. */
const visibleRowsByList = new Map<string, SeenRow[]>();

/** Events that may open another screen. */
const NAVIGATION_EVENTS = ['click', 'keydown', 'popstate'];

/** Milliseconds for which the position is corrected, as rows above change their height and newer data arrives. */
const SETTLING_TIME = 800;

/**
 * Restores the scroll position when the user returns to a list: the rows that were visible are at the same position
 * again, even if some of them have been removed. `list` names the list with its filters and order. Returns the keys of
 * these rows, for the `VirtualList`.
 */
export function useScrollRestoration(list: string): ReadonlySet<string> {
  const [seen] = useState(() => visibleRowsByList.get(list) ?? []);
  const storeVisibleRows = useEffectEvent(() => visibleRowsByList.set(list, findVisibleRows()));
  useLayoutEffect(() => {
    const left = new AbortController();
    // stores the rows before navigation, as the bars around the list disappear early, which moves the rows
    for (const step of NAVIGATION_EVENTS) {
      window.addEventListener(step, () => storeVisibleRows(), { signal: left.signal, capture: true });
    }
    // only rows that began inside the window serve as a reference: the others are very high, or were hardly visible
    const begun = seen.filter(({ top }) => top >= 0);
    restoreScrollPositionOfRows(begun, left.signal);
    return () => left.abort();
  }, [seen]);
  const [keys] = useState(() => new Set(seen.map(({ key }) => key)));
  return keys;
}

const findRenderedRows = () => [...document.querySelectorAll<HTMLElement>('[data-row]')];

function findVisibleRows(): SeenRow[] {
  return findRenderedRows().flatMap((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return bottom > 0 && top < window.innerHeight ? { key: row.dataset.row ?? '', top } : [];
  });
}

/**
 * Keeps the first row of `seen` that still exists at its former position, until the user touches or scrolls the list.
 */
export function restoreScrollPositionOfRows(seen: SeenRow[], left: AbortSignal): void {
  const touched = new AbortController();
  const isOver = AbortSignal.any([left, touched.signal, AbortSignal.timeout(SETTLING_TIME)]);
  for (const touch of ['pointerdown', 'touchstart', 'wheel', 'keydown']) {
    window.addEventListener(touch, () => touched.abort(), { signal: isOver, passive: true });
  }
  const adjustScroll = () => {
    if (isOver.aborted) return;
    const tops = new Map(findRenderedRows().map((row) => [row.dataset.row, row.getBoundingClientRect().top]));
    const held = seen.find(({ key }) => tops.has(key));
    if (!held) return;
    const distance = (tops.get(held.key) ?? held.top) - held.top;
    if (Math.abs(distance) > 0.5) window.scrollBy({ top: distance, behavior: 'instant' });
    requestAnimationFrame(adjustScroll);
  };
  adjustScroll();
}
