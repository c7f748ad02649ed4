import { useEffect, useState } from 'react';
import { type Notice, registerNoticePlace } from './notice';

/** The message that this area must show, if it is the last one. */
export function useNoticePlace(isActive = true) {
  // the last message keeps its text while it fades out, and `count` restarts the time for each new one
  const [place, setPlace] = useState({ notice: null as Notice | null, isOpen: false, turn: 0 });
  useEffect(() => {
    if (!isActive) return;
    return registerNoticePlace((next) =>
      setPlace((shown) =>
        next ? { notice: next, isOpen: true, turn: shown.turn + 1 } : { ...shown, isOpen: false },
      ),
    );
  }, [isActive]);
  return { ...place, isOpen: place.isOpen && isActive };
}
