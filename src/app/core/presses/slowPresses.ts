/**
 * A list of choices opens while its field is still being pressed, often right under the pointer, and takes the end of a
 * slow press for a choice. Whoever only wants to open it would choose something without having seen it, and so would
 * everybody on a slow computer. So what is chosen must have been pressed, too.
 */
export function dropOpeningRelease(): () => void {
  const listening = new AbortController();
  const heard = { signal: listening.signal, capture: true };
  let pressed: Element | null = null;
  const listUnder = ({ target }: MouseEvent) =>
    target instanceof Element ? target.closest('[role="listbox"]') : null;

  function press(event: MouseEvent) {
    pressed = listUnder(event);
  }
  function release(event: MouseEvent) {
    const list = listUnder(event);
    if (list && list !== pressed) event.stopPropagation();
  }
  // not on the window: the field waits on the document for the end of the press, and may hear of it
  const page = document.documentElement;
  page.addEventListener('mousedown', press, heard);
  page.addEventListener('mouseup', release, heard);
  return () => listening.abort();
}
