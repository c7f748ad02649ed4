import { defaultScheduler, notifyManager } from '@tanstack/react-query';

/** Milliseconds until a press counts as over, even if no event reports its end. No tap takes longer. */
const LONGEST_PRESS = 1000;
/** Milliseconds to wait for the `click` event after the finger was lifted. */
const CLICK_DELAY = 100;

/** Set while the user presses something. */
let endTimer: ReturnType<typeof setTimeout> | undefined;
let waiting: (() => void)[] = [];

/**
 * Runs a change of the screen at once, or after the press if the user is pressing something: the change could move it
 * away.
 */
export function runBetweenPresses(change: () => void): void {
  if (endTimer === undefined) change();
  else waiting.push(change);
}

/**
 * Delays updates of the screen by server responses while the user presses a button: new content could move the button
 * away, and the click would hit another one.
 */
export function deferQueryUpdatesDuringClick(): () => void {
  const listening = new AbortController();
  const listenerOptions = { signal: listening.signal, capture: true };

  function endPress() {
    clearTimeout(endTimer);
    endTimer = undefined;
    const updates = waiting;
    waiting = [];
    if (updates.length > 0) defaultScheduler(() => updates.forEach((tell) => void tell()));
  }
  function endPressIn(milliseconds: number) {
    clearTimeout(endTimer);
    endTimer = setTimeout(endPress, milliseconds);
  }
  window.addEventListener('pointerdown', () => endPressIn(LONGEST_PRESS), listenerOptions);
  window.addEventListener('pointerup', () => endPressIn(CLICK_DELAY), listenerOptions);
  window.addEventListener('pointercancel', endPress, listenerOptions);
  window.addEventListener('click', endPress, listenerOptions);

  notifyManager.setScheduler((tell) => {
    if (endTimer === undefined) defaultScheduler(tell);
    else waiting.push(tell);
  });
  return () => {
    listening.abort();
    notifyManager.setScheduler(defaultScheduler);
    endPress();
  };
}
