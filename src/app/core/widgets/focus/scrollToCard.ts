/**
 * Scrolls a card to the middle of the window, and a tall one to its top: otherwise the page's bars would cover its
 * title.
 */
export function scrollToCard(card: HTMLElement): void {
  card.scrollIntoView({ block: card.offsetHeight > window.innerHeight / 2 ? 'start' : 'center' });
}
