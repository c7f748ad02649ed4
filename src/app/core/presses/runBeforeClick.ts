import { notifyManager } from '@tanstack/react-query';
import { flushSync } from 'react-dom';

/**
 * Runs a change that follows from leaving a field, before the next click or key is handled. If the user has left it by
 * pressing a button, waits for the end of the press, as the change could move the button away.
 */
export function runBeforeClick(change: () => void): void {
  let isPending = true;
  function run() {
    if (isPending) flushSync(change);
    isPending = false;
  }
  // on `click`, React would reset a checkbox that was just pressed
  window.addEventListener('mouseup', run, { capture: true, once: true });
  // on a busy page, the browser handles keys that are already typed before timers
  window.addEventListener('keydown', run, { capture: true, once: true });
  // without a mouse, runs after the press, or at once if there is none
  notifyManager.schedule(run);
}
