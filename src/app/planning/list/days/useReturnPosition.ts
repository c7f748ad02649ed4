import { useEffect, useEffectEvent } from 'react';
import type { LeftPosition } from '../filters/listAddress';
import { cardId } from './cardId';
import type { DayPlace } from './dayPlace';

/** By then the list has its days. */
const UNFOLDING = 80;
/** Cards above the one that was left still find their height. */
const SETTLING = 800;

/** Brings people back to the very card that they opened, or to the day on which the list begins. */
export function useReturnPosition(place: DayPlace | null, { scroll, card }: LeftPosition) {
  const hasArrived = place !== null;
  const arrive = useEffectEvent((signal: AbortSignal) => {
    if (scroll) window.scrollTo({ top: scroll, behavior: 'instant' });
    else document.getElementById(`group-section-${place?.openGroup}`)?.scrollIntoView();
    if (card) holdInPlace(card, signal);
  });

  useEffect(() => {
    if (!hasArrived) return;
    const stopped = new AbortController();
    const timer = setTimeout(() => arrive(stopped.signal), UNFOLDING);
    return () => {
      clearTimeout(timer);
      stopped.abort();
    };
  }, [hasArrived]);
}

/** Keeps a card where it stood in the window, until the list has settled or somebody moves it. */
function holdInPlace({ id, top }: { id: string; top: number }, signal: AbortSignal) {
  const end = new AbortController();
  const isOver = AbortSignal.any([signal, end.signal, AbortSignal.timeout(SETTLING)]);
  for (const touch of ['pointerdown', 'touchstart', 'wheel']) {
    window.addEventListener(touch, () => end.abort(), { signal: isOver, passive: true });
  }
  const correct = () => {
    if (isOver.aborted) return;
    const distance = (document.getElementById(cardId(id))?.getBoundingClientRect().top ?? top) - top;
    if (Math.abs(distance) > 0.5) window.scrollBy({ top: distance, behavior: 'instant' });
    requestAnimationFrame(correct);
  };
  requestAnimationFrame(correct);
}
