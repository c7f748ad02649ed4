import { useEffectEvent, useLayoutEffect } from 'react';
import { keepRowsInPlace } from '../../../core/widgets/lists/useScrollRestoration';
import type { LeftPosition } from '../filters/listAddress';
import { cardId } from './cardId';
import type { DayPlace } from './dayPlace';

/** In milliseconds. By then the frame has led to the top of the new page. */
const ARRIVAL = 80;

/** Brings people back to the very card that they opened, or to its day. A new visit begins with what is due today. */
export function useReturnPosition(place: DayPlace | null, { scroll, card }: LeftPosition) {
  const hasArrived = place !== null;
  const arrive = useEffectEvent(() => {
    if (card && document.getElementById(cardId(card.key))) return;
    if (scroll) window.scrollTo({ top: scroll, behavior: 'instant' });
    // whoever has left the top by now has scrolled on, and stays
    else if (window.scrollY === 0) {
      document.getElementById(`group-section-${place?.openGroup}`)?.scrollIntoView();
    }
  });

  useLayoutEffect(() => {
    if (!hasArrived) return;
    const left = new AbortController();
    if (card) keepRowsInPlace([card], left.signal);
    const timer = setTimeout(arrive, ARRIVAL);
    return () => {
      clearTimeout(timer);
      left.abort();
    };
  }, [hasArrived, card]);
}
