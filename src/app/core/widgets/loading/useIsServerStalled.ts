import { useEffect, useState } from 'react';
import { onServerActivity } from '../../../../client/stallTimeout';

/** In milliseconds. */
const LONGEST_WAIT = 29_000;

/**
 * True once people have waited for so long without a word of the server that they want to go on. Work of many steps may
 * take its time: with each response to one of them they begin to wait anew. Files that still move count only for those who
 * wait for them: a save may be lost meanwhile.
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
