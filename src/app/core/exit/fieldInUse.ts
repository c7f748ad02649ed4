/**
 * Whether somebody is entering what no form has yet, or not all of it: the next letter needs the field that they write
 * in, the next stroke of a signature its pad, and a photo that is being taken the field that asked for it.
 */

/** The pad, or the field for which the phone shows its camera or a browser its files. */
let awaiting: Element | null = null;

export const isFieldInUse = () =>
  document.activeElement?.matches(':read-write') === true || awaiting?.isConnected === true;

/** Calls the listener whenever a field may have been left, until the function that it returns is called. */
export function followFieldInUse(onLeft: () => void): () => void {
  const listening = new AbortController();
  const listen = (name: string, listener: (event: Event) => void) =>
    window.addEventListener(name, listener, { signal: listening.signal, capture: true });
  const awaitMoreOf = (next: Element | null) => {
    awaiting = next;
    onLeft();
  };

  listen('pointerdown', ({ target }) => awaitMoreOf(target instanceof HTMLCanvasElement ? target : null));
  listen('click', ({ target }) => {
    if (target instanceof HTMLInputElement && target.type === 'file') awaitMoreOf(target);
  });
  for (const end of ['change', 'cancel']) {
    listen(end, ({ target }) => {
      if (target === awaiting) awaitMoreOf(null);
    });
  }
  // a field that goes away with its screen is left without a word: then the next focus tells
  for (const move of ['focusout', 'focusin']) listen(move, onLeft);
  return () => listening.abort();
}
