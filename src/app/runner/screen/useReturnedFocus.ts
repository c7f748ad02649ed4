import { useLayoutEffect } from 'react';
import { useRunnerState } from './runnerContext';

/** Milliseconds after which a dialog that has ended is gone, and the focus with it. */
const DIALOG_CLOSES = 300;

/**
 * A button that can't be pressed while the execution is busy loses the focus, and so does a dialog that closes. Whoever
 * works with the keyboard gets it back, unless something else has been shown to them meanwhile.
 */
export function useReturnedFocus(): void {
  const isBusy = useRunnerState(
    ({ action, isLeaving, busy, leaveRefusal }) =>
      action !== null || isLeaving || busy !== null || leaveRefusal !== null,
  );
  useLayoutEffect(() => {
    if (!isBusy) return;
    const pressed = document.activeElement;
    if (!(pressed instanceof HTMLElement)) return;
    // a photo's button goes with the photo
    const question = pressed.closest<HTMLElement>('[role=group]');
    return () => {
      setTimeout(() => {
        if (document.activeElement !== document.body) return;
        if (pressed.isConnected) pressed.focus();
        else question?.focus({ preventScroll: true });
      }, DIALOG_CLOSES);
    };
  }, [isBusy]);
}
