import { useEffect, useState } from 'react';

/** In milliseconds; long enough to read without a touch. */
const ABSENCE = 120_000;

const SIGNS = ['pointerdown', 'pointermove', 'wheel', 'keydown', 'focus', 'visibilitychange'];

/**
 * False once nobody has touched the page for a while. What asks the server again and again rests then: else a page that was
 * left open would keep its session alive for ever.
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
