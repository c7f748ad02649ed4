/**
 * Ignores presses on content that has just appeared or moved: the user was still aiming at what stood there before.
 * Keys are never ignored.
 */

/** Milliseconds that users need to see a change, and to stop a press. */
const REACTION_TIME = 400;
const STEP = 50;

/**
 * Covers the page below `top` with a transparent layer until the user has seen what is there now. Bars with the
 * `zIndex` of the app bar are above the layer, as they don't move. As `ref` of a dialog, covers the dialog when it opens.
 */
export function ignorePressesUntilSeen(page: HTMLElement | null, top = 0): void {
  if (!page) return;
  const layer = document.createElement('div');
  // above the fixed columns of tables
  Object.assign(layer.style, { position: 'fixed', inset: `${top}px 0 0`, zIndex: '10' });
  page.append(layer);

  let end = Number.POSITIVE_INFINITY;
  // a busy page handles presses late: only their time says whether the user has seen the change
  const removeIfSeen = ({ timeStamp }: Event) => timeStamp > end && layer.remove();
  layer.addEventListener('pointermove', removeIfSeen);
  layer.addEventListener('pointerdown', removeIfSeen);
  // an ignored press leaves the focus in the first field of a dialog
  if (page !== document.body) layer.addEventListener('mousedown', (event) => event.preventDefault());

  // in steps, as a timer that is overdue on a busy page runs before the presses that came earlier
  function removeAfter(milliseconds: number) {
    if (milliseconds > 0) setTimeout(() => removeAfter(milliseconds - STEP), STEP);
    else layer.remove();
  }
  requestAnimationFrame(() =>
    // after the frame that shows the change
    setTimeout(() => {
      end = performance.now() + REACTION_TIME;
      removeAfter(REACTION_TIME);
    }),
  );
}

/** For a message that moves the page below it when it appears or disappears. Pass this function as `ref`. */
export function ignorePressesOnMovedPage() {
  ignorePressesUntilSeen(document.body);
  return () => ignorePressesUntilSeen(document.body);
}

/**
 * Ignores presses on rows that have just moved, as one above them has appeared or disappeared. Pass this function as
 * `ref` to the list.
 */
export function ignorePressesOnMovedRows(list: HTMLElement | null) {
  if (!list) return;
  const observer = new MutationObserver((changes) => {
    // to measure a list outside the window, the browser would have to render it
    if (!list.checkVisibility({ contentVisibilityAuto: true })) return;
    const moved = changes.flatMap(({ addedNodes, nextSibling }) => [...addedNodes, nextSibling]);
    const tops = moved.flatMap((row) => (row instanceof Element ? row.getBoundingClientRect().top : []));
    // if the change is above the window, the browser scrolls so that nothing moves
    const top = Math.min(...[list.getBoundingClientRect().bottom, ...tops].filter((edge) => edge > 0));
    if (top < window.innerHeight)
      ignorePressesUntilSeen(list.closest<HTMLElement>('.MuiModal-root') ?? document.body, top);
  });
  observer.observe(list, { childList: true });
  return () => observer.disconnect();
}
