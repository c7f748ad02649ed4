import { useRef, useState } from 'react';
import { useOnReturnToPage } from '../../presence/useOnReturnToPage';
import { useBusyAction } from '../../saving/useBusyAction';
import type { PermissionManner } from './requirement';

type Occasion = 'afterReturn' | 'afterCheck';

/** Looks again whether the work can go on: whenever the worker comes back to the page, and when told to. */
export function useRecheck(onRevalidate: (manner: PermissionManner) => Promise<boolean>, isActive: boolean) {
  const { busy, run } = useBusyAction();
  /** When the last look found no way on. */
  const [refused, setRefused] = useState<Occasion | null>(null);
  const isRunning = useRef(false);

  async function recheck(occasion: Occasion) {
    // on a return the page becomes visible and gets the focus: two events, but a finish may only go on once
    if (isRunning.current) return;
    isRunning.current = true;
    await run(async () => {
      const isMet = await onRevalidate({ requestPermission: occasion === 'afterCheck' });
      // whoever refuses the question comes back from it, and has just read what that means
      if (!isMet) setRefused((told) => told ?? occasion);
    });
    isRunning.current = false;
  }
  useOnReturnToPage(() => void recheck('afterReturn'), isActive);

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
