import { expect, test } from 'vitest';
import { SecondClickDetector } from './secondClicks';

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
  const detector = new SecondClickDetector();
  const judgements = clicks.map(({ at, y = 300, path }) =>
    detector.isSecondClickOnNewScreen({ type: 'click', clientX: 100, clientY: y, timeStamp: at }, path),
  );
  expect(judgements.at(-1)).toBe(isStray);
});

test('a click counts although the next screen has come since its press', () => {
  const watch = new SecondClickDetector();
  const place = { clientX: 100, clientY: 300 };
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'mousedown', timeStamp: 0 }, '/list')).toBe(false);
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'click', timeStamp: 80 }, '/form')).toBe(false);
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'mousedown', timeStamp: 200 }, '/form')).toBe(true);
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'click', timeStamp: 280 }, '/form')).toBe(true);
});
