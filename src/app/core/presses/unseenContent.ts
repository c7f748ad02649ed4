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
  const ignorePresses = () => ignorePressesOnMoved(findBeside(message, 'next'), message);
  ignorePresses();
  return ignorePresses;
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
    const first = [...list.children].find((row) => changed.has(row));
    ignorePressesOnMoved(first ?? findBeside(list, 'next'), list);
  });
  observer.observe(list, { childList: true });
  return () => observer.disconnect();
}

const measurePage = () => ({ top: window.scrollY, height: document.body.scrollHeight });
/** Scroll position and height of the page in the last frame. */
let lastPage = { top: 0, height: 0 };

/** Tracks the page's scroll position and height. Returns a function that ends it. */
export function trackPage(): () => void {
  const remember = () => {
    lastPage = measurePage();
  };
  const observer = new ResizeObserver(remember);
  observer.observe(document.body);
  window.addEventListener('scroll', remember, { passive: true });
  return () => {
    observer.disconnect();
    window.removeEventListener('scroll', remember);
  };
}

/** Ignores presses on what a change in `list` has moved. `below` is the first element after the change. */
function ignorePressesOnMoved(below: Element | null, list: Element): void {
  const page = measurePage();
  // the browser scrolls to keep what is below the change in place, or because the page has become too short
  const scrolled = list.closest(PANELS) ? 0 : page.top - lastPage.top;
  const shift = page.height - lastPage.height - scrolled;
  // the browser rounds both
  const isKeptInPlace = scrolled !== 0 && page.top > 0 && Math.abs(shift) < 2;
  if (below && !isKeptInPlace && below.getBoundingClientRect().top >= 0) ignorePressesFrom(below, 'next');
  if (scrolled !== 0) ignorePressesFrom(below ? findBeside(below, 'previous') : list, 'previous');
}

function ignorePressesFrom(first: Element | null, direction: Direction): void {
  for (let element = first; element; element = findBeside(element, direction)) {
    const { top, bottom } = element.getBoundingClientRect();
    if (direction === 'next' ? top >= window.innerHeight : bottom <= 0) return;
    const isMoved = !['sticky', 'fixed'].includes(getComputedStyle(element).position);
    if (isMoved) ignorePressesUntilSeen(element);
  }
}

/** Elements that don't scroll with the page. */
const PANELS = 'aside, .MuiModal-root';
/** What is outside of these elements stays where it is. */
const FRAMES = `body, main, .MuiTableContainer-root, ${PANELS}`;

type Direction = 'next' | 'previous';

/** Returns the element after or before this one, which may be outside of its parent. */
function findBeside(element: Element, direction: Direction): Element | null {
  if (element.matches(FRAMES)) return null;
  const sibling = element[`${direction}ElementSibling`];
  return sibling ?? (element.parentElement && findBeside(element.parentElement, direction));
}
