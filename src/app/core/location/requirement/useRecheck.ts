import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useBusyAction } from '../../widgets/useBusyAction';

type Occasion = 'afterReturn' | 'afterCheck';

/** Asks again whether the work can go on: whenever the worker comes back to the page, and when told to. */
export function useRecheck(onRevalidate: () => Promise<boolean>, isActive: boolean) {
  const { busy, run } = useBusyAction();
  /** When the last answer was no. */
  const [refused, setRefused] = useState<Occasion | null>(null);
  const isRunning = useRef(false);

  async function recheck(occasion: Occasion) {
    // on a return the page becomes visible and gets the focus: two events, but a finish may only go on once
    if (isRunning.current) return;
    isRunning.current = true;
    await run(async () => {
      if (!(await onRevalidate())) setRefused(occasion);
    });
    isRunning.current = false;
  }

  const noteReturn = useEffectEvent(() => {
    if (document.visibilityState === 'visible') void recheck('afterReturn');
  });
  useEffect(() => {
    if (!isActive) return;
    const listener = () => noteReturn();
    document.addEventListener('visibilitychange', listener);
    window.addEventListener('focus', listener);
    return () => {
      document.removeEventListener('visibilitychange', listener);
      window.removeEventListener('focus', listener);
    };
  }, [isActive]);

  return {
    isChecking: busy,
    refused,
    forget: () => setRefused(null),
    checkAgain() {
      setRefused(null);
      void recheck('afterCheck');
    },
  };
}
