import { useEffectEvent, useLayoutEffect, useState } from 'react';

export interface SeenRow {
  /** As its `LongList` knows it. */
  key: string;
  /** In pixels, below the top of the window. */
  top: number;
}

/** Which rows were in the window when a list was left, by the list's name. */
const leftRows = new Map<string, SeenRow[]>();

/** Whatever may lead to another screen. */
const LEADING_ON = ['click', 'keydown', 'popstate'];

/** By then rows above have found their height, and news of the list has come. */
const SETTLING = 800;

/**
 * Brings people back to the rows that they saw when they left. What they have done meanwhile may be gone: the others
 * stay where they were. `list` names the list as it is filtered and ordered now; the rows are for its `LongList`.
 */
export function useReturnPlace(list: string): ReadonlySet<string> {
  const [seen] = useState(() => leftRows.get(list) ?? []);
  const remember = useEffectEvent(() => leftRows.set(list, rowsInWindow()));
  useLayoutEffect(() => {
    const left = new AbortController();
    // when the next screen comes, the bars around the list go before it, and the rows have moved
    for (const step of LEADING_ON) {
      window.addEventListener(step, () => remember(), { signal: left.signal, capture: true });
    }
    // one that began above the window is a person's whole work, or hardly seen
    const begun = seen.filter(({ top }) => top >= 0);
    holdInPlace(begun, left.signal);
    return () => left.abort();
  }, [seen]);
  const [keys] = useState(() => new Set(seen.map(({ key }) => key)));
  return keys;
}

const drawnRows = () => [...document.querySelectorAll<HTMLElement>('[data-row]')];

function rowsInWindow(): SeenRow[] {
  return drawnRows().flatMap((row) => {
    const { top, bottom } = row.getBoundingClientRect();
    return bottom > 0 && top < window.innerHeight ? { key: row.dataset.row ?? '', top } : [];
  });
}

/** Keeps the first of these rows that is still there where it stood, until somebody moves the list. */
export function holdInPlace(seen: SeenRow[], left: AbortSignal): void {
  const touched = new AbortController();
  const isOver = AbortSignal.any([left, touched.signal, AbortSignal.timeout(SETTLING)]);
  for (const touch of ['pointerdown', 'touchstart', 'wheel', 'keydown']) {
    window.addEventListener(touch, () => touched.abort(), { signal: isOver, passive: true });
  }
  const correct = () => {
    if (isOver.aborted) return;
    const tops = new Map(drawnRows().map((row) => [row.dataset.row, row.getBoundingClientRect().top]));
    const held = seen.find(({ key }) => tops.has(key));
    if (!held) return;
    const distance = (tops.get(held.key) ?? held.top) - held.top;
    if (Math.abs(distance) > 0.5) window.scrollBy({ top: distance, behavior: 'instant' });
    requestAnimationFrame(correct);
  };
  correct();
}
