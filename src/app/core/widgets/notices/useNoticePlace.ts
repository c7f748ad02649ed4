import { useEffect, useState } from 'react';
import { type Notice, registerNoticePlace } from './notice';

/** The message that a place has to show while it is the last one. */
export function useNoticePlace(isActive = true) {
  // the last message keeps its words while it fades out, and each new one starts the time anew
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
