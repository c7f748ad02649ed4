import { useEffect, useEffectEvent } from 'react';

/**
 * Calls `onReturn` when the user comes back to the page. That is also the case after a permission prompt, so `onReturn`
 * must not cause one: it would appear again and again.
 */
export function useReturn(onReturn: () => void, isActive = true): void {
  const follow = useEffectEvent(() => {
    if (document.visibilityState === 'visible') onReturn();
  });
  useEffect(() => {
    if (!isActive) return;
    const listening = new AbortController();
    const { signal } = listening;
    document.addEventListener('visibilitychange', () => follow(), { signal });
    window.addEventListener('focus', () => follow(), { signal });
    return () => listening.abort();
  }, [isActive]);
}
