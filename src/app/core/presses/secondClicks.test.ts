/*
 * Feeds made-up clicks to a new `SecondClickDetector` and checks its verdicts. The table looks
 * only at the verdict on the last click, but the earlier ones count too, as each changes what the
 * detector remembers. The other test sends `mousedown` and `click` in pairs, where the click takes
 * over the verdict on its press.
 */
import { expect, test } from 'vitest';
import { SecondClickDetector } from './secondClicks';

// In the triple click, the second click keeps `/list` as the remembered path, so the third, 300 ms
// later, still differs from it. A `y` of 310 is 10 pixels from the default of 300, within the
// limit of 24; 340 is too far away.
test.each<[string, { at: number; y?: number; path: string }[], boolean]>([
  [
    'a double click whose first click opened a form',
    [
      { at: 0, path: '/list' },
      { at: 200, y: 310, path: '/form' },
    ],
    true,
  ],
  [
    'a triple click whose first click opened a form',
    [
      { at: 0, path: '/list' },
      { at: 300, path: '/form' },
      { at: 600, path: '/form' },
    ],
    true,
  ],
  [
    'a double click within a form',
    [
      { at: 0, path: '/form' },
      { at: 200, path: '/form' },
    ],
    false,
  ],
  [
    'two slow clicks, the first of which opened a form',
    [
      { at: 0, path: '/list' },
      { at: 1000, path: '/form' },
    ],
    false,
  ],
  [
    'two quick clicks on different entries of a menu',
    [
      { at: 0, path: '/list' },
      { at: 200, y: 340, path: '/form' },
    ],
    false,
  ],
])('ignores the last click of %s (expected: $2)', (_, clicks, isStray) => {
  const detector = new SecondClickDetector();
  const judgements = clicks.map(({ at, y = 300, path }) =>
    detector.isSecondClickOnNewScreen({ type: 'click', clientX: 100, clientY: y, timeStamp: at }, path),
  );
  expect(judgements.at(-1)).toBe(isStray);
});

test('accepts a click if a new screen opens between the press and the release of the button', () => {
  const watch = new SecondClickDetector();
  const place = { clientX: 100, clientY: 300 };
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'mousedown', timeStamp: 0 }, '/list')).toBe(false);
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'click', timeStamp: 80 }, '/form')).toBe(false);
  // The click at 80 ms reused its press's verdict without updating the remembered path, which is
  // still `/list`. This press comes 200 ms after the first one, at the same place, so it is a
  // second click on another screen.
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'mousedown', timeStamp: 200 }, '/form')).toBe(true);
  expect(watch.isSecondClickOnNewScreen({ ...place, type: 'click', timeStamp: 280 }, '/form')).toBe(true);
});
