/** Brings a card to the middle of the window, and a tall one to its top: the bars would cover its title otherwise. */
export function showCard(card: HTMLElement): void {
  card.scrollIntoView({ block: card.offsetHeight > window.innerHeight / 2 ? 'start' : 'center' });
}
