/**
 * Focuses a control that may be hidden on another tab or in a collapsed block, which it opens first. The button that
 * opens a tab or block must name it in `aria-controls`.
 */
export function revealControl(control: HTMLElement): void {
  for (let part: HTMLElement | null = control; part; part = part.parentElement) {
    if (part.id) document.querySelector<HTMLElement>(closedTabOrBlockSelector(part.id))?.click();
  }
  // in the next frame the control is visible
  requestAnimationFrame(() => {
    control.focus({ preventScroll: true });
    control.scrollIntoView({ behavior: 'smooth', block: 'center' });
  });
}

const closedTabOrBlockSelector = (id: string) =>
  `[aria-controls="${CSS.escape(id)}"]:is([aria-expanded="false"], [aria-selected="false"])`;
