import type { Page } from '@playwright/test';

declare const waits: number[];

/** Runs in the page: adds to `waits` the time from each keystroke or click to the painted frame that follows. */
export function recordInputDelays(): void {
  const noted: number[] = [];
  Object.assign(window, { waits: noted });
  for (const type of ['keydown', 'pointerup']) {
    addEventListener(
      type,
      ({ timeStamp }) =>
        requestAnimationFrame(() => {
          const note = () => noted.push(performance.now() - timeStamp);
          // runs right after the frame was painted, before other pending work of the page
          scheduler.postTask(note, { priority: 'user-blocking' });
        }),
      { capture: true },
    );
  }
}

/** Waits until `count` delays are recorded, and returns them. */
export async function readInputDelays(page: Page, count: number): Promise<number[]> {
  // a function, as the page's Content Security Policy forbids polling with a string
  await page.waitForFunction((wanted) => waits.length >= wanted, count);
  return page.evaluate(() => waits);
}
