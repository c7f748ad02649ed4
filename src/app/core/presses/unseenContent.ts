/**
 * Ignores presses on content that has just appeared or moved: the user was still aiming at what stood there before.
 * Keys and scrolling work at once.
 */

/** Milliseconds that users need to see a change, and to stop a press. */
const REACTION_TIME = 400;

/** The animation that has ignored presses on an element. It begins with the first frame that shows the change. */
const shields = new WeakMap<Element, Animation>();

/** Ignores presses on an element until the user has seen it: they hit what is behind it. */
export function ignorePressesUntilSeen(element: Element | null): void {
  if (element) shields.set(element, element.animate({ pointerEvents: ['none', 'none'] }, REACTION_TIME));
}

/** Whether a press came before the user had seen its target. A busy page may handle it after the animation's end. */
export function isPressOnUnseenContent({ target, timeStamp }: Event): boolean {
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const start = shields.get(element)?.startTime;
    // null before the first frame
    if (start === null || timeStamp < Number(start) + REACTION_TIME) return true;
  }
  return false;
}

const CONTROLS = ':is(button, a, input, textarea, label, [tabindex="0"])';

/** Ignores presses on the controls of a dialog or panel until the user has seen it. Can be passed as its `ref`. */
export function ignorePressesOnOpening(dialog: Element | null): void {
  dialog?.querySelectorAll(CONTROLS).forEach(ignorePressesUntilSeen);
}

/** For a message that moves the page below it when it appears or disappears. Pass this function as `ref`. */
export function ignorePressesBelowMessage(message: Element | null) {
  if (!message) return;
  const ignorePressesBelow = () => ignorePressesFrom(findElementBelow(message));
  ignorePressesBelow();
  return ignorePressesBelow;
}

/**
 * Ignores presses on rows that have just moved, and on what follows them, as one above them has appeared or disappeared.
 * Pass this function as `ref` to the list.
 */
export function ignorePressesOnMovedRows(list: Element | null) {
  if (!list) return;
  const observer = new MutationObserver((changes) => {
    // to measure a list outside the window, the browser would have to render it
    if (!list.checkVisibility({ contentVisibilityAuto: true })) return;
    const changed = new Set(changes.flatMap(({ addedNodes, nextSibling }) => [...addedNodes, nextSibling]));
    ignorePressesFrom([...list.children].find((row) => changed.has(row)) ?? findElementBelow(list));
  });
  observer.observe(list, { childList: true });
  return () => observer.disconnect();
}

/** Position of the page at its last `scroll` event. */
let scrollPosition = 0;

export function trackScrollPosition(): void {
  scrollPosition = window.scrollY;
}

function ignorePressesFrom(moved: Element | null): void {
  if (!moved || moved.getBoundingClientRect().top < 0) return;
  // the browser has scrolled, so that what is below the change stays in place
  if (window.scrollY !== scrollPosition) return;
  for (
    let element: Element | null = moved;
    element && element.getBoundingClientRect().top < window.innerHeight;
    element = findElementBelow(element)
  ) {
    const isMoved = !['sticky', 'fixed'].includes(getComputedStyle(element).position);
    if (isMoved) ignorePressesUntilSeen(element);
  }
}

/** What is outside of these elements stays where it is. */
const FRAMES = 'body, main, .MuiTableContainer-root, .MuiModal-root';

function findElementBelow(element: Element): Element | null {
  if (element.matches(FRAMES)) return null;
  return element.nextElementSibling ?? (element.parentElement && findElementBelow(element.parentElement));
}
