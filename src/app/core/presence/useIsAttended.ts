import { useEffect, useState } from 'react';

/** Milliseconds without input until the user counts as away: long enough to read without touching the page. */
const ABSENCE = 120_000;

const SIGNS = ['pointerdown', 'pointermove', 'wheel', 'keydown', 'focus', 'visibilitychange'];

/**
 * Returns false when the user hasn't touched the page for a while. Polling stops then: otherwise a page that was left
 * open would keep its session alive for ever.
 */
export function useIsAttended(): boolean {
  const [isAttended, setIsAttended] = useState(true);
  useEffect(() => {
    const page = new AbortController();
    let absence: ReturnType<typeof setTimeout>;
    function note() {
      clearTimeout(absence);
      absence = setTimeout(() => setIsAttended(false), ABSENCE);
      setIsAttended(true);
    }
    note();
    for (const sign of SIGNS) {
      window.addEventListener(sign, note, { capture: true, passive: true, signal: page.signal });
    }
    return () => {
      page.abort();
      clearTimeout(absence);
    };
  }, []);
  return isAttended;
}
