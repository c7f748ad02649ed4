import { useEffect, useRef, useState } from 'react';
import { untilAborted } from '../widgets/loading/untilAborted';
import { nameOnceLeft } from '../widgets/notices/actionName';
import { hideNotice, showFailure } from '../widgets/notices/notice';
import { useWaitNotice } from '../widgets/notices/useWaitNotice';

interface BusyActionOptions {
  /** The screen itself says what is waited for. Dialogs do anyway. */
  tellsOfWait?: boolean;
}

/**
 * Keeps an action from running twice: its buttons are disabled while it is `busy`, from its start until what it returned
 * has settled, or until people have waited for too long and go on. Its end counts all the same. An action may tell by
 * itself how it went; a failure that it lets through is told here.
 */
export function useBusyAction({ tellsOfWait = false }: BusyActionOptions = {}) {
  const [running, setRunning] = useState<{ isInDialog: boolean; wait: AbortController } | null>(null);
  const busy = running !== null;
  useWaitNotice(busy && !running.isInDialog && !tellsOfWait, () => running?.wait.abort());
  const startedFrom = useRef<HTMLElement | null>(null);

  useEffect(() => {
    const control = startedFrom.current;
    // A control that is disabled meanwhile loses the focus. After a failure people go on where they were;
    // after a success the focus has usually moved on, out of the closed dialog.
    if (!busy && control && document.activeElement?.contains(control)) control.focus();
  }, [busy]);

  /** Returns whether the action went well, as far as people have waited for it. */
  async function run(action: () => unknown): Promise<boolean> {
    const control = document.activeElement as HTMLElement | null;
    startedFrom.current = control;
    const nameIfLeft = nameOnceLeft(control);
    // what was said about the last attempt is no longer true
    hideNotice();
    const outcome = finish(action, nameIfLeft);
    const wait = new AbortController();
    const own = { isInDialog: Boolean(control?.closest('.MuiDialog-root')), wait };
    setRunning(own);
    const isDone = await untilAborted(outcome, wait.signal);
    setRunning((present) => (present === own ? null : present));
    return isDone !== false;
  }

  return { busy, run };
}

async function finish(action: () => unknown, nameIfLeft: () => string): Promise<boolean> {
  try {
    await action();
    return true;
  } catch (failure) {
    showFailure(failure, nameIfLeft());
    return false;
  }
}
