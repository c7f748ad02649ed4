import { useEffect, useRef, useState } from 'react';
import { actionName } from './notices/actionName';
import { hideNotice, showFailure } from './notices/notice';

/**
 * Keeps an action from running twice: `busy` holds from its start until what it returned has settled. An action
 * may tell by itself how it went; a failure that it lets through is told here.
 */
export function useBusyAction() {
  const [busy, setBusy] = useState(false);
  const startedFrom = useRef<HTMLElement | null>(null);

  useEffect(() => {
    const control = startedFrom.current;
    // A control that is disabled meanwhile loses the focus. After a failure people go on where they were;
    // after a success the focus has usually moved on, out of the closed dialog.
    if (!busy && control && document.activeElement?.contains(control)) control.focus();
  }, [busy]);

  /** Answers whether the action went well. */
  async function run(action: () => unknown): Promise<boolean> {
    const control = document.activeElement as HTMLElement | null;
    startedFrom.current = control;
    const name = actionName(control);
    // what was said about the last attempt is no longer true
    hideNotice();
    const outcome = finish(action, () => (control?.isConnected ? '' : name));
    setBusy(true);
    const isDone = await outcome;
    setBusy(false);
    return isDone;
  }

  return { busy, run };
}

/** `nameIfLeft` is empty while people still see where they began it. */
async function finish(action: () => unknown, nameIfLeft: () => string): Promise<boolean> {
  try {
    await action();
    return true;
  } catch (failure) {
    showFailure(failure, nameIfLeft());
    return false;
  }
}
