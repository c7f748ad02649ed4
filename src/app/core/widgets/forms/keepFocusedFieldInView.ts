/**
 * Keeps the focused field in view while the user types, together with its label and message. The phone's keyboard may
 * cover the field, and messages may move it. Pauses when the user scrolls, also with the scroll bar or the keyboard.
 * Returns a function that removes the listeners.
 */
export function keepFocusedFieldInView(): () => void {
  let field: Element | null = null;
  let isFollowed = false;

  function scrollToField() {
    // in a text that is higher than the window, the browser itself follows the cursor
    const isLong = field && field.clientHeight > window.innerHeight;
    if (isFollowed && !isLong) field?.scrollIntoView({ block: 'nearest' });
  }
  // the observer also reports the initial size, while the page may still be scrolling to the focused field
  let isInitialSize = false;
  const growth = new ResizeObserver(() => {
    if (!isInitialSize) scrollToField();
    isInitialSize = false;
  });

  function onFocusIn({ target }: FocusEvent) {
    const typed = target instanceof Element && target.matches('input, textarea') ? target : null;
    // the field with its label and message, or at least with its frame
    field = typed?.closest('.MuiFormControl-root') ?? typed?.closest('.MuiInputBase-root') ?? typed;
    isFollowed = true;
    isInitialSize = true;
    growth.disconnect();
    for (let part = field; part; part = part.parentElement) growth.observe(part);
  }
  const setFollowed = (isWanted: boolean) => () => {
    isFollowed = isWanted;
  };
  const pause = setFollowed(false);

  const listeners = new AbortController();
  const { signal } = listeners;
  document.addEventListener('focusin', onFocusIn, { signal });
  document.addEventListener('input', setFollowed(true), { signal });
  for (const sign of ['wheel', 'touchmove']) {
    document.addEventListener(sign, pause, { signal, passive: true });
  }
  // the page's scroll bar may be pressed
  document.addEventListener('mousedown', ({ target }) => field?.contains(target as Node) || pause(), {
    signal,
  });
  document.addEventListener('keydown', ({ key }) => /^Page/.test(key) && pause(), { signal });
  window.visualViewport?.addEventListener('resize', scrollToField, { signal });
  return () => {
    listeners.abort();
    growth.disconnect();
  };
}
