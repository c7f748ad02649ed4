/*
 * Moves the mouse along a sine path while the page collects 60 frame timestamps, then returns the
 * 95th percentile of the 59 intervals between them.
 */
import type { Locator, Page } from '@playwright/test';

/** Returns the 95th percentile of the frame time, in milliseconds, while an element is dragged to and fro. */
export async function measureFrameTimeWhileDragging(page: Page, dragged: Locator): Promise<number> {
  const box = await dragged.boundingBox();
  if (!box) throw new Error('There is nothing to drag.');
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2];
  await page.mouse.move(x, y);
  await page.mouse.down();
  let isOver = false;
  const frames = page
    .evaluate(async () => {
      const times: number[] = [];
      while (times.length < 60) times.push(await new Promise<number>(requestAnimationFrame));
      return times;
    })
    .finally(() => {
      // Also set when the evaluation fails, or the loop below would never end.
      isOver = true;
    });
  for (let step = 0; !isOver; step += 1) await page.mouse.move(x + 100 * Math.sin(step / 10), y);
  await page.mouse.up();
  const times = await frames;
  const lengths = times.slice(1).map((time, index) => time - (times[index] ?? 0));
  // Of 59 sorted intervals this takes index floor(56.05) = 56, which leaves two after it.
  return lengths.sort((a, b) => a - b)[Math.floor(lengths.length * 0.95)] ?? 0;
}
