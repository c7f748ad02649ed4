/**
 * Ignores the second click of a double click if the first one has changed what is under the pointer. `useBusyAction.ts`
 * keeps buttons from doing their work twice.
 */

/**
 * Longest time between the clicks of a double click, in milliseconds: too short to read a new screen and choose
 * something.
 */
export const DOUBLE_CLICK = 500;
/** Largest distance between the clicks of a double click, in pixels: a thumb doesn't hit the same point twice. */
const SAME_PLACE = 24;

type Click = Pick<MouseEvent, 'type' | 'clientX' | 'clientY' | 'timeStamp'>;

/**
 * Detects double clicks by time and distance, as not every browser counts the taps of a finger. Call `isStray` for
 * every `mousedown` and `click`, with the path of the screen.
 */
export class ClickWatch {
  private last = { path: '', x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
  /** Result for the last `mousedown`, which also applies to its `click`. */
  private pressed: boolean | null = null;

  isStray(event: Click, path: string): boolean {
    // a new screen may appear between `mousedown` and `click`: the user still meant what was pressed before
    const isStray = (event.type === 'click' ? this.pressed : null) ?? this.judge(event, path);
    this.pressed = event.type === 'click' ? null : isStray;
    return isStray;
  }

  private judge({ clientX: x, clientY: y, timeStamp: at }: Click, path: string): boolean {
    const { last } = this;
    const isSecond = at - last.at < DOUBLE_CLICK && Math.hypot(x - last.x, y - last.y) < SAME_PLACE;
    this.last = { path: isSecond ? last.path : path, x, y, at };
    return this.last.path !== path;
  }
}

/**
 * Ignores the second click of a double click if the first one has opened another screen: in a form, it would answer a
 * question. Returns a function that ends this.
 */
export function dropStrayClicks(): () => void {
  const listening = new AbortController();
  const watch = new ClickWatch();

  function drop(event: MouseEvent) {
    const isFromKeyboard = event.detail === 0;
    if (isFromKeyboard) return;
    if (!watch.isStray(event, shownScreen()) && !wouldCloseAgain(event)) return;
    event.preventDefault();
    event.stopPropagation();
  }
  // `mousedown`, too: it would move the focus and open the phone's keyboard
  for (const type of ['mousedown', 'click'] as const) {
    window.addEventListener(type, drop, { signal: listening.signal, capture: true });
  }
  return () => listening.abort();
}

/** Includes the view, as the map and the list of the same records have one path, but are different screens. */
const shownScreen = () => `${location.pathname} ${new URLSearchParams(location.search).get('view')}`;

/**
 * Whether the second click of a double click hits the backdrop of a menu, drawer or dialog. The first one has just
 * opened it or made it smaller, and the second would close it.
 */
const wouldCloseAgain = ({ target, detail }: MouseEvent) =>
  detail > 1 && target instanceof Element && target.matches('.MuiBackdrop-root, .MuiDialog-container');

/**
 * For `onClickCapture` of elements that move or disappear when clicked: the second click of a double click would hit
 * what takes their place.
 */
export function dropSecondClick(event: Pick<MouseEvent, 'detail' | 'stopPropagation'>): void {
  if (event.detail > 1) event.stopPropagation();
}
