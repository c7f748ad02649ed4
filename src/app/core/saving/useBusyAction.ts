import { useEffect, useRef, useState } from 'react';
import { waitForResultOrAbort } from '../widgets/loading/waitForResultOrAbort';
import { createActionNameGetter } from '../widgets/notices/actionName';
import { hideOutdatedNotice, showFailure } from '../widgets/notices/notice';
import { useServerWaitNotice } from '../widgets/notices/useServerWaitNotice';

interface BusyActionOptions {
  /** Whether the screen itself shows the wait, so that no message is needed. Dialogs always do. */
  tellsOfWait?: boolean;
}

/**
 * Keeps an action from running twice: its buttons are disabled while `busy` is true. If the action takes long, the user
 * can stop waiting: `busy` ends, but the action continues. Errors are shown as messages.
 */
export function useBusyAction({ tellsOfWait = false }: BusyActionOptions = {}) {
  const [running, setRunning] = useState<{ isInDialog: boolean; wait: AbortController } | null>(null);
  const busy = running !== null;
  useServerWaitNotice(busy && !running.isInDialog && !tellsOfWait, () => running?.wait.abort());
  const startedFrom = useRef<HTMLElement | null>(null);

  useEffect(() => {
    const control = startedFrom.current;
    // a disabled control loses the focus: gives it back, unless another control has the focus by now
    if (!busy && control && document.activeElement?.contains(control)) control.focus();
  }, [busy]);

  /** Returns false if the action has failed while the user was waiting for it. */
  async function run(action: () => unknown): Promise<boolean> {
    const control = document.activeElement as HTMLElement | null;
    startedFrom.current = control;
    const nameIfLeft = createActionNameGetter(control);
    // the message about the last attempt is outdated
    hideOutdatedNotice();
    const outcome = runActionAndShowError(action, nameIfLeft);
    const wait = new AbortController();
    const own = { isInDialog: Boolean(control?.closest('.MuiDialog-root')), wait };
    setRunning(own);
    const isDone = await waitForResultOrAbort(outcome, wait.signal);
    setRunning((present) => (present === own ? null : present));
    return isDone !== false;
  }

  return { busy, run };
}

async function runActionAndShowError(action: () => unknown, nameIfLeft: () => string): Promise<boolean> {
  try {
    await action();
    return true;
  } catch (failure) {
    showFailure(failure, nameIfLeft());
    return false;
  }
}
