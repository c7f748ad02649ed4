/** What the phone's back button means: first the topmost thing that stands open, then a step back. */
import type { NativeListener } from '../../../native/bridge';

const layers = new Map<symbol, () => void>();

/** While a screen shows something of its own that the back button should close, it registers how. */
export function registerBackLayer(close: () => void): () => void {
  const token = Symbol();
  layers.set(token, close);
  return () => layers.delete(token);
}

export function runTopBackLayer(): boolean {
  const newest = [...layers.values()].at(-1);
  newest?.();
  return newest !== undefined;
}

const isVisible = (element: Element) => element.getClientRects().length > 0;

function pressEscape(target: Element) {
  target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
}

/** Closes the topmost dialog, menu, list or layer of the page; false when nothing stands open. */
export function handleBackInDocument(page: Document): boolean {
  const modal = [...page.querySelectorAll('.MuiModal-root:not([aria-hidden="true"])')]
    .filter(isVisible)
    .at(-1);
  if (modal) {
    pressEscape(modal.querySelector('[role="dialog"], [role="menu"]') ?? modal);
    return true;
  }
  if (page.activeElement && [...page.querySelectorAll('[role="listbox"]')].some(isVisible)) {
    pressEscape(page.activeElement);
    return true;
  }
  return runTopBackLayer();
}

/** `historyIndex` counts the entries that the program itself has made; it may be unknown. */
export function decideBackAction(
  path: string,
  homePath: string,
  historyIndex: unknown,
): 'EXIT' | 'HISTORY' | 'HOME' {
  const isHome = path === homePath || (homePath === '/meu-perfil' && path.startsWith('/meu-perfil/'));
  if (isHome || path === '/' || path === '/login') return 'EXIT';
  return Number.isInteger(historyIndex) && Number(historyIndex) > 0 ? 'HISTORY' : 'HOME';
}

/**
 * Native listeners are registered with a promise, so a page may be done with one before it exists. The
 * function that this returns ends the listening either way.
 */
export function registerNativeListenerSafely(
  register: (handler: () => void) => Promise<NativeListener>,
  handler: () => void,
  onError: (failure: unknown) => void,
): () => void {
  let disposed = false;
  const listener = register(() => {
    if (!disposed) handler();
  });
  listener.catch(onError);
  return () => {
    disposed = true;
    listener.then(
      (registered) => registered.remove().catch(onError),
      () => {}, // told when the registration failed
    );
  };
}
