import { useEffect, useRef, useState } from 'react';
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
    startedFrom.current = document.activeElement as HTMLElement | null;
    // what was said about the last attempt is no longer true
    hideNotice();
    const outcome = finish(action);
    setBusy(true);
    const isDone = await outcome;
    setBusy(false);
    return isDone;
  }

  return { busy, run };
}

async function finish(action: () => unknown): Promise<boolean> {
  try {
    await action();
    return true;
  } catch (failure) {
    showFailure(failure);
    return false;
  }
}
