import { defaultScheduler, notifyManager } from '@tanstack/react-query';

/** Milliseconds until a press counts as over, even if no event reports its end. No tap takes longer. */
const LONGEST_PRESS = 1000;
/** Milliseconds to wait for the `click` event after the finger was lifted. */
const CLICK_ON_ITS_WAY = 100;

/**
 * Holds back server responses while the user presses something: new content could move a button away, and the click
 * would hit nothing or another one.
 */
export function holdResponsesDuringPress(): () => void {
  const listening = new AbortController();
  const heard = { signal: listening.signal, capture: true };
  let end: ReturnType<typeof setTimeout> | undefined;
  let waiting: (() => void)[] = [];

  function endPress() {
    clearTimeout(end);
    end = undefined;
    const news = waiting;
    waiting = [];
    if (news.length > 0) defaultScheduler(() => news.forEach((tell) => void tell()));
  }
  function endPressIn(milliseconds: number) {
    clearTimeout(end);
    end = setTimeout(endPress, milliseconds);
  }
  window.addEventListener('pointerdown', () => endPressIn(LONGEST_PRESS), heard);
  window.addEventListener('pointerup', () => endPressIn(CLICK_ON_ITS_WAY), heard);
  window.addEventListener('pointercancel', endPress, heard);
  window.addEventListener('click', endPress, heard);

  notifyManager.setScheduler((tell) => {
    if (end === undefined) defaultScheduler(tell);
    else waiting.push(tell);
  });
  return () => {
    listening.abort();
    notifyManager.setScheduler(defaultScheduler);
    endPress();
  };
}
