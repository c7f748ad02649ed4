import { useEffect, useEffectEvent } from 'react';
import { useIsServerStalled } from '../loading/useIsServerStalled';
import { showServerWaitNotice } from './notice';

/**
 * Tells a user who waits on a page that the server hasn't responded for long. The user can then continue while the
 * request stays in flight, which calls `onStop`.
 */
export function useServerWaitNotice(isWaiting: boolean, onStop: () => void): void {
  const isStalled = useIsServerStalled(isWaiting);
  const stopWaiting = useEffectEvent(onStop);
  useEffect(() => {
    if (!isStalled) return;
    return showServerWaitNotice(() => stopWaiting());
  }, [isStalled]);
}
