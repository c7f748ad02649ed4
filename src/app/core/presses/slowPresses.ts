/**
 * Ignores the release of the press that has opened a list of options. The list often opens under the pointer, so a slow
 * press would choose an option that the user hasn't seen.
 */
export function preventAccidentalOptionSelection(): () => void {
  const listening = new AbortController();
  const listenerOptions = { signal: listening.signal, capture: true };
  let pressed: Element | null = null;
  const listboxUnderPointer = ({ target }: MouseEvent) =>
    target instanceof Element ? target.closest('[role="listbox"]') : null;

  function press(event: MouseEvent) {
    pressed = listboxUnderPointer(event);
  }
  function release(event: MouseEvent) {
    const list = listboxUnderPointer(event);
    if (list && list !== pressed) event.stopPropagation();
  }
  // not on `window`: the field listens on `document` for the release, and must receive it
  const page = document.documentElement;
  page.addEventListener('mousedown', press, listenerOptions);
  page.addEventListener('mouseup', release, listenerOptions);
  return () => listening.abort();
}
