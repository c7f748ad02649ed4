import { useEffectEvent, useLayoutEffect } from 'react';
import { keepRowsInPlace } from '../../../core/widgets/lists/useScrollRestoration';
import type { LeftPosition } from '../filters/listAddress';
import { cardId } from './cardId';
import type { DayPlace } from './dayPlace';

/** Milliseconds to wait, as each new page first scrolls to its top. */
const ARRIVAL = 80;

/** Scrolls back to the card that the user opened, or to its day. A new visit starts at today. */
export function useReturnPosition(place: DayPlace | null, { scroll, card }: LeftPosition) {
  const hasArrived = place !== null;
  const arrive = useEffectEvent(() => {
    if (card && document.getElementById(cardId(card.key))) return;
    if (scroll) window.scrollTo({ top: scroll, behavior: 'instant' });
    // if the user has already scrolled, the position stays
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
