/**
 * Brings people to a control that may be out of sight, on another tab or in a folded block. What opens each of them names
 * it in `aria-controls`.
 */
export function openAround(control: HTMLElement): void {
  for (let part: HTMLElement | null = control; part; part = part.parentElement) {
    if (part.id) document.querySelector<HTMLElement>(closedOpenerOf(part.id))?.click();
  }
  // by the next frame it is in sight
  requestAnimationFrame(() => {
    control.focus({ preventScroll: true });
    control.scrollIntoView({ behavior: 'smooth', block: 'center' });
  });
}

const closedOpenerOf = (id: string) =>
  `[aria-controls="${CSS.escape(id)}"]:is([aria-expanded="false"], [aria-selected="false"])`;
