/**
 * Ignores presses on content that has just appeared or moved: the user was still aiming at what stood there before.
 * Keys and scrolling work at once.
 */

/** Milliseconds that users need to see a change, and to stop a press. */
const REACTION_TIME = 400;

interface Shield {
  /** Begins with the first frame that shows the change. */
  animation: Animation;
  /** The press that has opened this dialog. Only a second tap is ignored then. */
  opener?: MouseEvent;
}

/** The elements on which presses were ignored. */
const shields = new WeakMap<Element, Shield>();

/** Ignores presses on an element until the user has seen it: they hit what is behind it. */
export function ignorePressesUntilSeen(element: Element | null): void {
  const keyframes = { pointerEvents: ['none', 'none'] };
  if (element) shields.set(element, { animation: element.animate(keyframes, REACTION_TIME) });
}

/** Whether a press came before the user had seen its target. A busy page may handle it after the animation's end. */
export function isPressOnUnseenContent(press: MouseEvent): boolean {
  const { target, timeStamp } = press;
  for (let element = target instanceof Element ? target : null; element; element = element.parentElement) {
    const shield = shields.get(element);
    if (!shield || (shield.opener && !isSecondTap(press, shield.opener))) continue;
    const { startTime } = shield.animation;
    // null before the first frame
    if (startTime === null || timeStamp < Number(startTime) + REACTION_TIME) return true;
  }
  return false;
}

const CONTROLS = ':is(button, a, input, textarea, label, [tabindex="0"])';

/** Ignores presses on the controls of a panel until the user has seen it. */
export function ignorePressesOnControls(panel: Element | null): void {
  panel?.querySelectorAll(CONTROLS).forEach(ignorePressesUntilSeen);
}

/** Milliseconds from a press until the dialog opens. One that opens later has probably opened by itself. */
const LONGEST_OPENING = 1000;
/** Largest distance between the two taps of a hasty thumb, in pixels. */
const SECOND_TAP_DISTANCE = 48;

const isSecondTap = (press: MouseEvent, first: MouseEvent) =>
  first === lastPress &&
  Math.hypot(press.clientX - first.clientX, press.clientY - first.clientY) < SECOND_TAP_DISTANCE;

let lastPress: MouseEvent | undefined;

export function trackPress(press: MouseEvent): void {
  lastPress = press;
}

/**
 * Ignores presses on a dialog until the user has seen it. If the user has opened it, they know where its buttons are, so
 * only a second tap on the same place is ignored. Pass this function as `ref`.
 */
export function ignorePressesOnOpening(dialog: Element | null): void {
  if (!dialog) return;
  const isExpected =
    lastPress && Number(document.timeline.currentTime) < lastPress.timeStamp + LONGEST_OPENING;
  if (isExpected) shields.set(dialog, { animation: dialog.animate(null, REACTION_TIME), opener: lastPress });
  else ignorePressesOnControls(dialog);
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
