/** The phone's back button: closes the topmost dialog, menu or layer, or goes back one page if none is open. */
import type { NativeListener } from '../../../native/bridge';

const layers = new Map<symbol, () => void>();

/** Registers a layer of a screen, such as a panel, that the back button closes. Returns a function that removes it. */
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

function dispatchEscapeKey(target: Element) {
  target.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));
}

/** Closes the topmost dialog, menu, list or layer of the page. Returns false if none is open. */
export function handleBackInDocument(page: Document): boolean {
  const modal = [...page.querySelectorAll('.MuiModal-root:not([aria-hidden="true"])')]
    .filter(isVisible)
    .at(-1);
  if (modal) {
    dispatchEscapeKey(modal.querySelector('[role="dialog"], [role="menu"]') ?? modal);
    return true;
  }
  if (page.activeElement && [...page.querySelectorAll('[role="listbox"]')].some(isVisible)) {
    dispatchEscapeKey(page.activeElement);
    return true;
  }
  return runTopBackLayer();
}

/** `historyIndex`: how many pages of this program the browser can go back, if known. */
export function decideBackAction(
  path: string,
  homePath: string,
  historyIndex: unknown,
): 'EXIT' | 'HISTORY' | 'HOME' {
  const isHome = path === homePath || (homePath === '/meu-perfil' && path.startsWith('/meu-perfil/'));
  if (isHome || path === '/' || path === '/login') return 'EXIT';
  return Number.isInteger(historyIndex) && Number(historyIndex) > 0 ? 'HISTORY' : 'HOME';
}

/** Returns a function that removes the listener, even if its asynchronous registration hasn't ended yet. */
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
      () => {}, // `onError` has already received the failed registration
    );
  };
}
