import { useRef, useState } from 'react';
import { useOnReturnToPage } from '../../presence/useOnReturnToPage';
import { useBusyAction } from '../../saving/useBusyAction';
import type { PermissionOptions } from './requirement';

type RecheckTrigger = 'afterReturn' | 'afterCheck';

/** Checks the location requirement again when the worker returns to the page, or presses "check again". */
export function useGeolocationRecheck(
  onRevalidate: (options: PermissionOptions) => Promise<boolean>,
  isActive: boolean,
) {
  const { busy, run } = useBusyAction();
  /** The kind of check that failed, which decides the text of the warning. */
  const [refused, setRefused] = useState<RecheckTrigger | null>(null);
  const isRunning = useRef(false);

  async function checkRequirement(trigger: RecheckTrigger) {
    // returning to the page fires two events, but the execution must be finished only once
    if (isRunning.current) return;
    isRunning.current = true;
    await run(async () => {
      const isMet = await onRevalidate({ requestPermission: trigger === 'afterCheck' });
      // keeps the first message: closing a permission prompt counts as a return to the page, which starts another check
      if (!isMet) setRefused((told) => told ?? trigger);
    });
    isRunning.current = false;
  }
  useOnReturnToPage(() => void checkRequirement('afterReturn'), isActive);

  return {
    isChecking: busy,
    refused,
    clearRefusal: () => setRefused(null),
    checkAgain() {
      setRefused(null);
      void checkRequirement('afterCheck');
    },
  };
}
