/*
 * Drives the detector with a hand-set clock, so pauses are exact and the test needn't wait.
 */
import { expect, test } from 'vitest';
import { createTenTapDetector } from './tapDetector';

test('detects ten quick taps in a row, but not if a long pause or a reset interrupts them', () => {
  let now = 100_000;
  let opened = 0;
  const detector = createTenTapDetector(
    () => {
      opened += 1;
    },
    () => now,
  );
  const tap = (times: number, pause: number) => {
    for (let count = 0; count < times; count++) {
      now += pause;
      detector.tap();
    }
  };

  tap(9, 4_000);
  // One millisecond over the limit makes this tap the first of a new row, so the next eight reach
  // nine.
  tap(1, 4_001);
  tap(8, 100);
  expect(opened).toBe(0);
  tap(1, 100);
  expect(opened).toBe(1);
  tap(9, 100);
  detector.reset();
  tap(9, 100);
  expect(opened).toBe(1);
});
