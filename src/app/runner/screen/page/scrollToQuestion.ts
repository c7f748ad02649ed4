import { ignorePressesUntilSeen } from '../../../core/presses/unseenContent';
import { scrollToCard } from '../../../core/widgets/focus/scrollToCard';
import { questionAnchorId } from '../../question/questionAnchor';

export const PAGE_TOP_ID = 'execution-page-top';

/** Milliseconds to wait for a question's card: on a slow phone, rendering hundreds of them takes seconds. */
const RENDER_TIMEOUT = 10_000;

export function scrollToQuestion(questionId: string): void {
  ignorePressesUntilSeen(document.getElementById(PAGE_TOP_ID));
  const start = performance.now();
  const showOnceRendered = () => {
    const card = document.getElementById(questionAnchorId(questionId));
    if (card) {
      scrollToCard(card);
      card.focus({ preventScroll: true });
      // scrolls again once the cards around it are rendered and have their real heights
      requestAnimationFrame(() => requestAnimationFrame(() => scrollToCard(card)));
    } else if (performance.now() - start < RENDER_TIMEOUT) requestAnimationFrame(showOnceRendered);
  };
  requestAnimationFrame(showOnceRendered);
}

export function scrollToPageTop(): void {
  requestAnimationFrame(() => {
    const top = document.getElementById(PAGE_TOP_ID);
    top?.scrollIntoView({ block: 'start' });
    top?.focus({ preventScroll: true });
  });
}
