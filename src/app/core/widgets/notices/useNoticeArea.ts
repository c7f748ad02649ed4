import { useEffect, useState } from 'react';
import { type Notice, registerNoticeArea } from './notice';

/** The message that this area must show, if it is the last one. */
export function useNoticeArea(isActive = true) {
  // the last message keeps its text while it fades out, and `count` restarts the time for each new one
  const [area, setArea] = useState({ notice: null as Notice | null, isOpen: false, count: 0 });
  useEffect(() => {
    if (!isActive) return;
    return registerNoticeArea((next) =>
      setArea((shown) =>
        next ? { notice: next, isOpen: true, count: shown.count + 1 } : { ...shown, isOpen: false },
      ),
    );
  }, [isActive]);
  return { ...area, isOpen: area.isOpen && isActive };
}
