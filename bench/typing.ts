/** What somebody feels who types into a page. */
import type { Locator } from '@playwright/test';

/** From each key to the frame that shows its letter, and the longest time for which the page could not answer. */
export async function typeLetters(
  field: Locator,
  text: string,
): Promise<{ letters: number[]; longestTask: number }> {
  const page = field.page();
  await page.evaluate(() => {
    const measured = Object.assign(window, { letters: [] as number[], tasks: [0] });
    new PerformanceObserver((list) => {
      for (const { duration } of list.getEntries()) measured.tasks.push(duration);
    }).observe({ type: 'longtask' });
    addEventListener(
      'keydown',
      ({ timeStamp }) =>
        requestAnimationFrame(() => {
          const shown = new MessageChannel();
          // its message arrives once the frame has been painted
          shown.port1.onmessage = () => measured.letters.push(performance.now() - timeStamp);
          shown.port2.postMessage(null);
        }),
      { capture: true },
    );
  });
  await field.pressSequentially(text, { delay: 60 });
  return page.evaluate(() => {
    const { letters, tasks } = window as unknown as { letters: number[]; tasks: number[] };
    return { letters, longestTask: Math.max(...tasks) };
  });
}
