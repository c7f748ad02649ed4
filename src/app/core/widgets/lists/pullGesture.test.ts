/*
 * Checks both sides of each limit of the pull gesture, with fingers that start at the same point.
 */
import { expect, test } from 'vitest';
import { isPullLongEnough, pullDistance } from './pullGesture';

const START = { x: 100, y: 100 };
const movedBy = (x: number, y: number) => ({ x: START.x + x, y: START.y + y });

// 46 pixels down give (46 - 10) * 0.45 = 16.2, so 16; 400 would give 175.5 and is capped at 84.
test.each([
  [0, 10, 0],
  [0, 20, 5],
  [0, 46, 16],
  [0, 47, 17],
  [0, 195, 83],
  [0, 400, 84],
  [48, 100, 41],
  [49, 100, null],
  [0, -12, 0],
  [0, -13, null],
])('a finger that moves %i pixels sideways and %i down pulls the list down by %j', (x, y, distance) => {
  expect(pullDistance(START, movedBy(x, y))).toBe(distance);
});

test.each([
  [0, 72, true],
  [0, 71, false],
  [-36, 100, true],
  [40, 100, false],
])('a pull of %i pixels sideways and %i down reloads the list (expected: %j)', (x, y, renews) => {
  expect(isPullLongEnough(START, movedBy(x, y))).toBe(renews);
});
