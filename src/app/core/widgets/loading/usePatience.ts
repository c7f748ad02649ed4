import { useEffect, useState } from 'react';
import { untilAborted } from './untilAborted';

/** Milliseconds until work counts as taking long. */
const PATIENCE = 5000;

/**
 * Whether work takes so long that the user needs a way to cancel it, even if the device reports a connection. Each
 * change of `progress` restarts the time.
 */
export function useTakesLong(isBusy: boolean, patience = PATIENCE, news?: unknown): boolean {
  const [isLong, setIsLong] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of `progress` restarts the time
  useEffect(() => {
    if (!isBusy) return;
    const timer = setTimeout(() => setIsLong(true), patience);
    return () => {
      clearTimeout(timer);
      setIsLong(false);
    };
  }, [isBusy, patience, news]);
  return isBusy && isLong;
}

export type Patience = ReturnType<typeof usePatience>;

/** Runs work that the user can cancel. The work receives a signal that is aborted then. */
export function usePatience() {
  const [wait, setWait] = useState<AbortController | null>(null);
  const takesLong = useTakesLong(wait !== null);

  async function during(work: (signal: AbortSignal) => Promise<unknown>): Promise<void> {
    const own = new AbortController();
    setWait(own);
    try {
      await untilAborted(work(own.signal), own.signal);
    } finally {
      // the user may have started other work since
      setWait((present) => (present === own ? null : present));
    }
  }

  return { isBusy: wait !== null, takesLong, during, stop: () => wait?.abort() };
}
