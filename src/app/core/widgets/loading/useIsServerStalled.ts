import { useEffect, useState } from 'react';
import { onServerActivity } from '../../../../client/stallTimeout';

/** Milliseconds without a response after which the server counts as stalled. */
const STALL_TIME = 29_000;

/**
 * Whether the server hasn't responded for so long that the user may want to stop waiting. Each response restarts the
 * time, as work may send several requests. The progress of uploads only does so with `awaitsFiles`: otherwise it would
 * hide that a save gets no response.
 */
export function useIsServerStalled(isWaiting: boolean, { awaitsFiles = false } = {}): boolean {
  const [isStalled, setIsStalled] = useState(false);
  useEffect(() => {
    if (!isWaiting) return;
    let timer: ReturnType<typeof setTimeout>;
    function restartTimer() {
      clearTimeout(timer);
      timer = setTimeout(() => setIsStalled(true), STALL_TIME);
      setIsStalled(false);
    }
    restartTimer();
    const unsubscribe = onServerActivity((isUpload) => {
      if (awaitsFiles || !isUpload) restartTimer();
    });
    return () => {
      unsubscribe();
      clearTimeout(timer);
      setIsStalled(false);
    };
  }, [isWaiting, awaitsFiles]);
  return isWaiting && isStalled;
}
