import { useEffect, useEffectEvent } from 'react';

/**
 * Calls `onReturn` when the user comes back to the page. That is also the case after a permission prompt, so `onReturn`
 * must not cause one: it would appear again and again.
 */
export function useOnReturnToPage(onReturn: () => void, isActive = true): void {
  const notifyIfVisible = useEffectEvent(() => {
    if (document.visibilityState === 'visible') onReturn();
  });
  useEffect(() => {
    if (!isActive) return;
    const listening = new AbortController();
    const { signal } = listening;
    document.addEventListener('visibilitychange', () => notifyIfVisible(), { signal });
    window.addEventListener('focus', () => notifyIfVisible(), { signal });
    return () => listening.abort();
  }, [isActive]);
}
