/**
 * Ignores the second click of a double click if the first one has changed what is under the pointer. `useBusyAction.ts`
 * keeps buttons from doing their work twice.
 */
import { isPressOnUnseenContent, trackPage, trackPress } from './unseenContent';

/**
 * Longest time between the clicks of a double click, in milliseconds: too short to read a new screen and choose
 * something.
 */
export const DOUBLE_CLICK_MS = 500;
/** Largest distance between the clicks of a double click, in pixels: a thumb doesn't hit the same point twice. */
const DOUBLE_CLICK_DISTANCE = 24;

type Click = Pick<MouseEvent, 'type' | 'clientX' | 'clientY' | 'timeStamp'>;

/**
 * Detects double clicks by time and distance, as not every browser counts the taps of a finger. Call
 * `isSecondClickOnNewScreen` for every `mousedown` and `click`, with the path of the screen.
 */
export class SecondClickDetector {
  private last = { path: '', x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
  /** Result for the last `mousedown`, which also applies to its `click`. */
  private wasPressIgnored: boolean | null = null;

  isSecondClickOnNewScreen(event: Click, path: string): boolean {
    // if a new screen appears between `mousedown` and `click`, the click still belongs to the former screen
    const isIgnored =
      (event.type === 'click' ? this.wasPressIgnored : null) ??
      this.detectSecondClickOnNewScreen(event, path);
    this.wasPressIgnored = event.type === 'click' ? null : isIgnored;
    return isIgnored;
  }

  private detectSecondClickOnNewScreen(
    { clientX: x, clientY: y, timeStamp: at }: Click,
    path: string,
  ): boolean {
    const { last } = this;
    const isSecond =
      at - last.at < DOUBLE_CLICK_MS && Math.hypot(x - last.x, y - last.y) < DOUBLE_CLICK_DISTANCE;
    this.last = { path: isSecond ? last.path : path, x, y, at };
    return this.last.path !== path;
  }
}

/**
 * Ignores the second click of a double click if the first one has opened another screen: in a form, it would answer a
 * question. Also ignores clicks on content that the user can't have seen. Returns a function that removes the listeners.
 */
export function ignoreUnintendedClicks(): () => void {
  const listening = new AbortController();
  const detector = new SecondClickDetector();
  let isIgnored = false;

  function ignoreIfUnintended(event: MouseEvent) {
    const isFromKeyboard = event.detail === 0;
    if (isFromKeyboard) return;
    // a `dblclick` event belongs to the click before it
    if (event.type !== 'dblclick')
      isIgnored =
        detector.isSecondClickOnNewScreen(event, currentScreenKey()) ||
        isSecondClickOnBackdrop(event) ||
        isPressOnUnseenContent(event);
    if (!isIgnored) return trackPress(event);
    event.preventDefault();
    event.stopPropagation();
  }
  // `mousedown`, too: it would move the focus and open the phone's keyboard
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    window.addEventListener(type, ignoreIfUnintended, { signal: listening.signal, capture: true });
  }
  const stopTrackingPage = trackPage();
  return () => {
    listening.abort();
    stopTrackingPage();
  };
}

/**
 * Returns what makes up a screen for the user: the path, the view, as the map and the list of the same records have one
 * path, and the open dialogs and drawers.
 */
const currentScreenKey = () =>
  [
    location.pathname,
    new URLSearchParams(location.search).get('view'),
    document.querySelectorAll('.MuiDialog-root, .MuiDrawer-modal').length,
  ].join(' ');

/**
 * Whether a second click hits the backdrop of a menu, drawer or dialog, and so would close it. The first click has just
 * opened the dialog or made it smaller.
 */
const isSecondClickOnBackdrop = ({ target, detail }: MouseEvent) =>
  detail > 1 && target instanceof Element && target.matches('.MuiBackdrop-root, .MuiDialog-container');

/**
 * For `onClickCapture` of elements that move or disappear when clicked: the second click of a double click would hit
 * what takes their place.
 */
export function ignoreSecondClick(event: Pick<MouseEvent, 'detail' | 'stopPropagation'>): void {
  if (event.detail > 1) event.stopPropagation();
}
