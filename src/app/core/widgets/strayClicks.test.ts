import { expect, test } from 'vitest';
import { ClickWatch } from './strayClicks';

test.each<[string, { detail: number; at: number; path: string }[], boolean]>([
  [
    'twice in a list that has led on meanwhile',
    [
      { detail: 1, at: 0, path: '/list' },
      { detail: 2, at: 200, path: '/form' },
    ],
    true,
  ],
  [
    'once more after that',
    [
      { detail: 1, at: 0, path: '/list' },
      { detail: 2, at: 300, path: '/form' },
      { detail: 3, at: 600, path: '/form' },
    ],
    true,
  ],
  [
    'twice within the form',
    [
      { detail: 1, at: 0, path: '/form' },
      { detail: 2, at: 200, path: '/form' },
    ],
    false,
  ],
  [
    'in the form, after a touch there that was no click',
    [
      { detail: 1, at: 0, path: '/list' },
      { detail: 2, at: 1000, path: '/form' },
    ],
    false,
  ],
])('a click is stray or not: %s', (_, clicks, isStray) => {
  const watch = new ClickWatch();
  const answers = clicks.map(({ detail, at, path }) => watch.isStray({ detail, timeStamp: at }, path));
  expect(answers.at(-1)).toBe(isStray);
});
