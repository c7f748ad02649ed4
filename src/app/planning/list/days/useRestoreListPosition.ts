import { useEffectEvent, useLayoutEffect } from 'react';
import { restoreScrollPositionOfRows } from '../../../core/widgets/lists/useScrollRestoration';
import type { SavedPosition } from '../filters/listAddress';
import type { DayListState } from './dayListState';
import { getExecutionCardId } from './getExecutionCardId';

/** Milliseconds to wait before scrolling, as a new page first scrolls to its top. */
const SCROLL_DELAY = 80;

/** Scrolls back to the card that the user had opened, or to its day. By default, scrolls to today. */
export function useRestoreListPosition(state: DayListState | null, { scroll, card }: SavedPosition) {
  const isListReady = state !== null;
  const restorePosition = useEffectEvent(() => {
    if (card && document.getElementById(getExecutionCardId(card.key))) return;
    if (scroll) window.scrollTo({ top: scroll, behavior: 'instant' });
    // doesn't move the list if the user has already scrolled
    else if (window.scrollY === 0) {
      document.getElementById(`group-section-${state?.openGroup}`)?.scrollIntoView();
    }
  });

  useLayoutEffect(() => {
    if (!isListReady) return;
    const unmounted = new AbortController();
    if (card) restoreScrollPositionOfRows([card], unmounted.signal);
    const timer = setTimeout(restorePosition, SCROLL_DELAY);
    return () => {
      clearTimeout(timer);
      unmounted.abort();
    };
  }, [isListReady, card]);
}
