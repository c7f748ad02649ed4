import { useEffect, useState } from 'react';

/** Milliseconds without input until the user counts as away: long enough to read without touching the page. */
const ABSENCE_MS = 120_000;

const ACTIVITY_EVENTS = ['pointerdown', 'pointermove', 'wheel', 'keydown', 'focus', 'visibilitychange'];

/**
 * Returns false when the user hasn't touched the page for a while. Polling stops then: otherwise a page that was left
 * open would keep its session alive for ever.
 */
export function useIsUserActive(): boolean {
  const [isActive, setIsActive] = useState(true);
  useEffect(() => {
    const page = new AbortController();
    let absence: ReturnType<typeof setTimeout>;
    function onActivity() {
      clearTimeout(absence);
      absence = setTimeout(() => setIsActive(false), ABSENCE_MS);
      setIsActive(true);
    }
    onActivity();
    for (const sign of ACTIVITY_EVENTS) {
      window.addEventListener(sign, onActivity, { capture: true, passive: true, signal: page.signal });
    }
    return () => {
      page.abort();
      clearTimeout(absence);
    };
  }, []);
  return isActive;
}
