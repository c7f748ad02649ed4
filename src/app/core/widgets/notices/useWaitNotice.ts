import { useEffect, useEffectEvent } from 'react';
import { useIsServerStalled } from '../loading/useIsServerStalled';
import { showWaitNotice } from './notice';

/**
 * Lets people go who wait on a page for what they have sent: once the server has kept silent for long they read it, and may
 * go on by `onStop`. What was sent stays under way.
 */
export function useWaitNotice(isWaiting: boolean, onStop: () => void): void {
  const isStalled = useIsServerStalled(isWaiting);
  const goOn = useEffectEvent(onStop);
  useEffect(() => {
    if (!isStalled) return;
    return showWaitNotice(() => goOn());
  }, [isStalled]);
}
