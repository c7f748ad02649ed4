import { useEffect, useState } from 'react';
import { onServerActivity } from '../../../../client/stallTimeout';

/** Milliseconds without a response after which the server counts as stalled. */
const LONGEST_WAIT = 29_000;

/**
 * Whether the server hasn't responded for so long that the user may want to continue. Each response restarts the time,
 * as work may have many steps. The progress of uploads only counts with `awaitsFiles`: otherwise it would hide that a
 * save was lost.
 */
export function useIsServerStalled(isWaiting: boolean, { awaitsFiles = false } = {}): boolean {
  const [isStalled, setIsStalled] = useState(false);
  useEffect(() => {
    if (!isWaiting) return;
    let timer: ReturnType<typeof setTimeout>;
    function waitAnew() {
      clearTimeout(timer);
      timer = setTimeout(() => setIsStalled(true), LONGEST_WAIT);
      setIsStalled(false);
    }
    waitAnew();
    const stopHearing = onServerActivity((isUpload) => {
      if (awaitsFiles || !isUpload) waitAnew();
    });
    return () => {
      stopHearing();
      clearTimeout(timer);
      setIsStalled(false);
    };
  }, [isWaiting, awaitsFiles]);
  return isWaiting && isStalled;
}
