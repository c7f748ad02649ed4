import { scrollToCard } from '../../../core/widgets/focus/scrollToCard';
import { questionAnchorId } from '../../question/questionAnchor';

export const PAGE_TOP_ID = 'execution-page-top';

/** A page is drawn from the top down: on a slow phone the last of hundreds of questions takes seconds. */
const PATIENCE = 10_000;

export function showQuestion(questionId: string): void {
  const start = performance.now();
  const look = () => {
    const card = document.getElementById(questionAnchorId(questionId));
    if (card) {
      scrollToCard(card);
      card.focus({ preventScroll: true });
      // the cards around it have their true heights only once they are drawn
      requestAnimationFrame(() => requestAnimationFrame(() => scrollToCard(card)));
    } else if (performance.now() - start < PATIENCE) requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

export function showTop(): void {
  requestAnimationFrame(() => {
    const top = document.getElementById(PAGE_TOP_ID);
    top?.scrollIntoView({ block: 'start' });
    top?.focus({ preventScroll: true });
  });
}
