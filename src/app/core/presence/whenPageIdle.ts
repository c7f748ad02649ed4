/**
 * Delays work that the user doesn't see yet until the page is idle: on a cheap phone, it would slow down the first
 * letters that the user types on a new screen.
 */

/** Milliseconds without input or long tasks until the page counts as idle. */
const IDLE_TIME = 1000;
const MAX_WAIT = 15_000;
const CHECK_INTERVAL = 100;
/** Milliseconds that a timer may be late. If it is later, a long task has blocked the page. */
const TOLERATED_DELAY = 50;

const INPUTS = ['keydown', 'pointerdown', 'input'] as const;

let idle: Promise<void> | undefined;

/** Resolves when the page is idle for the first time after its start. */
export function whenPageIdle(): Promise<void> {
  idle ??= waitUntilPageIdle();
  return idle;
}

function waitUntilPageIdle(): Promise<void> {
  return new Promise((resolve) => {
    const begin = performance.now();
    let lastBusy = begin;
    let lastCheck = begin;
    const noteInput = () => {
      lastBusy = performance.now();
    };
    for (const name of INPUTS) addEventListener(name, noteInput, true);
    const timer = setInterval(() => {
      const now = performance.now();
      if (now - lastCheck > CHECK_INTERVAL + TOLERATED_DELAY) lastBusy = now;
      lastCheck = now;
      if (now - lastBusy < IDLE_TIME && now - begin < MAX_WAIT) return;
      clearInterval(timer);
      for (const name of INPUTS) removeEventListener(name, noteInput, true);
      resolve();
    }, CHECK_INTERVAL);
  });
}
