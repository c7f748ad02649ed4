import { useEffect, useEffectEvent } from 'react';

/**
 * Tells when the person has come back to the page. A question for a permission, like all that the phone lays over the
 * app, ends with a return: whatever may bring it up is never done from here, or it would come up for ever.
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
