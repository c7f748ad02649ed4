import { useEffect, useState } from 'react';
import { untilAborted } from './untilAborted';

/** In milliseconds. */
const PATIENCE = 5000;

/**
 * True once it takes so long that people want a way out, whatever the device thinks of its connection. With any `news`
 * of the work they begin to wait anew.
 */
export function useTakesLong(isBusy: boolean, patience = PATIENCE, news?: unknown): boolean {
  const [isLong, setIsLong] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: news begin the wait anew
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

/** For work that has to wait its turn. It is handed a signal, by which it learns that nobody wants it any more. */
export function usePatience() {
  const [wait, setWait] = useState<AbortController | null>(null);
  const takesLong = useTakesLong(wait !== null);

  async function during(work: (signal: AbortSignal) => Promise<unknown>): Promise<void> {
    const own = new AbortController();
    setWait(own);
    try {
      await untilAborted(work(own.signal), own.signal);
    } finally {
      // people may have stopped it for another one
      setWait((present) => (present === own ? null : present));
    }
  }

  return { isBusy: wait !== null, takesLong, during, stop: () => wait?.abort() };
}
