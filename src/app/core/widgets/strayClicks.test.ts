/*
 * Replays short series of clicks through a ClickWatch and compares the answer to the last one with
 * the expected value. The cases differ in the time, height and path of their clicks.
 */
import { expect, test } from 'vitest';
import { ClickWatch } from './strayClicks';

test.each<[string, { at: number; y?: number; path: string }[], boolean]>([
  [
    'twice in a list that has led on meanwhile',
    [
      { at: 0, path: '/list' },
      { at: 200, y: 310, path: '/form' },
    ],
    true,
  ],
  [
    'once more after that',
    [
      { at: 0, path: '/list' },
      { at: 300, path: '/form' },
      { at: 600, path: '/form' },
    ],
    true,
  ],
  [
    'twice within the form',
    [
      { at: 0, path: '/form' },
      { at: 200, path: '/form' },
    ],
    false,
  ],
  [
    'in the form, once it has been seen',
    [
      { at: 0, path: '/list' },
      { at: 1000, path: '/form' },
    ],
    false,
  ],
  [
    'quickly down the menu',
    [
      { at: 0, path: '/list' },
      { at: 200, y: 340, path: '/form' },
    ],
    false,
  ],
])('a click is stray or not: %s', (_, clicks, isStray) => {
  // Each case gets its own watch, so that no click of another case counts as the previous one.
  const watch = new ClickWatch();
  // The clicks are asked about in order. Cases give `y` only where it departs from 300: 310 lies
  // 10 pixels lower, 340 lies 40.
  const answers = clicks.map(({ at, y = 300, path }) =>
    watch.isStray({ clientX: 100, clientY: y, timeStamp: at }, path),
  );
  expect(answers.at(-1)).toBe(isStray);
});
