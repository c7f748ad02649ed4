/**
 * Whoever opens a screen wants to use it at once, and on a cheap phone all else that a page does after its start delays
 * their first letters. What nobody sees yet waits here until the page has been left alone for a moment.
 */

/** Milliseconds. */
const MOMENT = 1000;
const LONGEST_WAIT = 15_000;
const LOOK = 100;
/** A look that comes later than this was held up by something that the page had to do. */
const LATE = 50;

const INPUTS = ['keydown', 'pointerdown', 'input'] as const;

let idle: Promise<void> | undefined;

/** Ends once, after the start of the page. */
export function whenPageIdle(): Promise<void> {
  idle ??= waitForIdle();
  return idle;
}

function waitForIdle(): Promise<void> {
  return new Promise((resolve) => {
    const begin = performance.now();
    let lastBusy = begin;
    let lastLook = begin;
    const noteInput = () => {
      lastBusy = performance.now();
    };
    for (const name of INPUTS) addEventListener(name, noteInput, true);
    const timer = setInterval(() => {
      const now = performance.now();
      if (now - lastLook > LOOK + LATE) lastBusy = now;
      lastLook = now;
      if (now - lastBusy < MOMENT && now - begin < LONGEST_WAIT) return;
      clearInterval(timer);
      for (const name of INPUTS) removeEventListener(name, noteInput, true);
      resolve();
    }, LOOK);
  });
}
