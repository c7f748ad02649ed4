import { useEffect, useState } from 'react';
import { type Notice, registerNoticeArea } from './notice';

/**
 * Registers an area for messages, and returns the message to show in it. Only the last registered area shows messages.
 */
export function useCurrentNotice(isActive = true) {
  // keeps the last message while it fades out; `count` restarts the display time for each new one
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
