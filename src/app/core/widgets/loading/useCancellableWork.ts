import { useEffect, useState } from 'react';
import { waitForResultOrAbort } from './waitForResultOrAbort';

/** Milliseconds until work counts as taking long. */
const LONG_WAIT = 5000;

/** Whether work takes so long that the user needs a way to cancel it. Each change of `progress` restarts the time. */
export function useIsTakingLong(isBusy: boolean, delay = LONG_WAIT, progress?: unknown): boolean {
  const [isLong, setIsLong] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `progress` restarts the time
  useEffect(() => {
    if (!isBusy) return;
    const timer = setTimeout(() => setIsLong(true), delay);
    return () => {
      clearTimeout(timer);
      setIsLong(false);
    };
  }, [isBusy, delay, progress]);
  return isBusy && isLong;
}

export type CancellableWork = ReturnType<typeof useCancellableWork>;

/** Runs work that the user can cancel. The work receives a signal that is aborted then. */
export function useCancellableWork() {
  const [wait, setWait] = useState<AbortController | null>(null);
  const takesLong = useIsTakingLong(wait !== null);

  async function runWork(work: (signal: AbortSignal) => Promise<unknown>): Promise<void> {
    const own = new AbortController();
    setWait(own);
    try {
      await waitForResultOrAbort(work(own.signal), own.signal);
    } finally {
      // the user may have started other work since
      setWait((present) => (present === own ? null : present));
    }
  }

  return { isBusy: wait !== null, takesLong, runWork, stop: () => wait?.abort() };
}
