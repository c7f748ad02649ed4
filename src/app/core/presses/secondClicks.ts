/**
 * The second click of a double click, where the first one has put something else under it. That a button doesn't do its
 * work twice is up to `useBusyAction.ts`.
 */

/** Milliseconds. Nobody reads a new screen and chooses something right where they have clicked within them. */
export const DOUBLE_CLICK = 500;
/** Pixels. A thumb doesn't hit the same point twice. */
const SAME_PLACE = 24;

type Click = Pick<MouseEvent, 'type' | 'clientX' | 'clientY' | 'timeStamp'>;

/**
 * Knows the second click of a double click by itself, as not every browser counts the taps of a finger. `isStray` is
 * asked for every press of the button and every click, with the path on which it falls.
 */
export class ClickWatch {
  private last = { path: '', x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
  /** What was said of the press whose click is still to come. */
  private pressed: boolean | null = null;

  isStray(event: Click, path: string): boolean {
    // a screen may arrive between press and click: what was pressed before, as in the menu, is still meant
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
 * The second click of a double click must do nothing on the screen that the first one has led to, be it from another
 * screen, the menu or the sign-in page: in a form it would answer a question.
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
  // the press by itself would already take the focus, and bring up the keyboard
  for (const type of ['mousedown', 'click'] as const) {
    window.addEventListener(type, drop, { signal: listening.signal, capture: true });
  }
  return () => listening.abort();
}

/** The map and the list of the same records have one path, and are two screens to a thumb. */
const shownScreen = () => `${location.pathname} ${new URLSearchParams(location.search).get('view')}`;

/**
 * The second click on the button that opens a menu or drawer falls beside what has opened, on the ground behind it; so
 * does that on a button at the lower edge of a dialog which gets smaller by it.
 */
const wouldCloseAgain = ({ target, detail }: MouseEvent) =>
  detail > 1 && target instanceof Element && target.matches('.MuiBackdrop-root, .MuiDialog-container');

/**
 * As `onClickCapture`, for whatever moves or goes away when it is clicked: the second click of a double click would land
 * on what has taken its place.
 */
export function dropSecondClick(event: Pick<MouseEvent, 'detail' | 'stopPropagation'>): void {
  if (event.detail > 1) event.stopPropagation();
}
