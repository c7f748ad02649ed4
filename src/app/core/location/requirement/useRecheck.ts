import { useRef, useState } from 'react';
import { useOnReturnToPage } from '../../presence/useOnReturnToPage';
import { useBusyAction } from '../../saving/useBusyAction';
import type { PermissionManner } from './requirement';

type Occasion = 'afterReturn' | 'afterCheck';

/** Checks the location requirement again when the worker returns to the page, or presses "check again". */
export function useRecheck(onRevalidate: (manner: PermissionManner) => Promise<boolean>, isActive: boolean) {
  const { busy, run } = useBusyAction();
  /** The kind of check that failed, which decides the text of the warning. */
  const [refused, setRefused] = useState<Occasion | null>(null);
  const isRunning = useRef(false);

  async function recheck(occasion: Occasion) {
    // returning to the page fires two events, but the execution must be finished only once
    if (isRunning.current) return;
    isRunning.current = true;
    await run(async () => {
      const isMet = await onRevalidate({ requestPermission: occasion === 'afterCheck' });
      // keep the first message: a refused permission prompt also counts as a return to the page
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
