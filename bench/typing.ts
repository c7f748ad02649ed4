import type { Page } from '@playwright/test';

declare const waits: number[];

/** For the page: notes in `waits`, for each key and click, how long it takes until the frame that follows it is painted. */
export function watchInput(): void {
  const noted: number[] = [];
  Object.assign(window, { waits: noted });
  for (const type of ['keydown', 'pointerup']) {
    addEventListener(
      type,
      ({ timeStamp }) =>
        requestAnimationFrame(() => {
          const note = () => noted.push(performance.now() - timeStamp);
          // begins once the frame has been painted, before whatever else the page has still to do
          scheduler.postTask(note, { priority: 'user-blocking' });
        }),
      { capture: true },
    );
  }
}

/** What `watchInput` has noted, once there is as much of it. */
export async function readWaits(page: Page, count: number): Promise<number[]> {
  // a function, as the page's policy forbids to evaluate a text again and again
  await page.waitForFunction((wanted) => waits.length >= wanted, count);
  return page.evaluate(() => waits);
}
