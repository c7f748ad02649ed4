import { defaultScheduler, notifyManager } from '@tanstack/react-query';

/** Milliseconds. Longer than this nobody taps, and a press whose end is never told must hold nothing back for good. */
const LONGEST_PRESS = 1000;
/** After a finger is lifted, the click comes a moment later. */
const CLICK_ON_ITS_WAY = 100;

/**
 * A response that arrives while a button is held down would move it away: the click would do nothing, or open what has
 * taken its place. So the screens hear of responses when the press is over.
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
