/**
 * While somebody types, the phone's keyboard may open over the field, and a message may push it away or appear
 * below it. Each time, the field is brought back into view with its label and message, until people scroll away
 * by themselves. The function that this returns ends it.
 */
export function keepTypedFieldInView(): () => void {
  let field: Element | null = null;
  let isFollowed = false;

  function show() {
    // in a text longer than the window, the browser itself follows the place where people write
    const isLong = field && field.clientHeight > window.innerHeight;
    if (isFollowed && !isLong) field?.scrollIntoView({ block: 'nearest' });
  }
  // it speaks up once for the start, too, when whoever placed the focus may still be scrolling to it
  let isStart = false;
  const growth = new ResizeObserver(() => {
    if (!isStart) show();
    isStart = false;
  });

  function begin({ target }: FocusEvent) {
    const typed = target instanceof Element && target.matches('input, textarea') ? target : null;
    // one that stands without label and message has at least its frame
    field = typed?.closest('.MuiFormControl-root') ?? typed?.closest('.MuiInputBase-root') ?? typed;
    isFollowed = true;
    isStart = true;
    growth.disconnect();
    for (let part = field; part; part = part.parentElement) growth.observe(part);
  }
  const follow = (isWanted: boolean) => () => {
    isFollowed = isWanted;
  };

  const listeners = new AbortController();
  const { signal } = listeners;
  document.addEventListener('focusin', begin, { signal });
  document.addEventListener('input', follow(true), { signal });
  for (const sign of ['wheel', 'touchmove']) {
    document.addEventListener(sign, follow(false), { signal, passive: true });
  }
  window.visualViewport?.addEventListener('resize', show, { signal });
  return () => {
    listeners.abort();
    growth.disconnect();
  };
}
