/**
 * Detects input that no form has received yet: a text field with the focus, a signature that is being drawn, or a photo
 * or file that is being chosen for a field.
 */

/** The signature pad that is being drawn on, or the file field whose camera or file picker is open. */
let awaitedField: Element | null = null;

export const isFieldInUse = () =>
  document.activeElement?.matches(':read-write') === true || awaitedField?.isConnected === true;

/** Calls `onLeft` whenever the user may have left a field. Returns a function that removes the listeners. */
export function subscribeToFieldBlur(onLeft: () => void): () => void {
  const listening = new AbortController();
  const listen = (name: string, listener: (event: Event) => void) =>
    window.addEventListener(name, listener, { signal: listening.signal, capture: true });
  const setAwaitedField = (next: Element | null) => {
    awaitedField = next;
    onLeft();
  };

  listen('pointerdown', ({ target }) => setAwaitedField(target instanceof HTMLCanvasElement ? target : null));
  listen('click', ({ target }) => {
    if (target instanceof HTMLInputElement && target.type === 'file') setAwaitedField(target);
  });
  for (const end of ['change', 'cancel']) {
    listen(end, ({ target }) => {
      if (target === awaitedField) setAwaitedField(null);
    });
  }
  // also listens to the next `focusin`, as a field that disappears with its screen fires no `focusout`
  for (const move of ['focusout', 'focusin']) listen(move, onLeft);
  return () => listening.abort();
}
