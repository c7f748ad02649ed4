/*
 * Checks the detour search on a level line at y 130 from x 340 to x 1340, sampled every 50 pixels.
 */
import { expect, it } from 'vitest';
import { findDetourAroundCards } from './detour';

const card = (x: number, y: number) => ({ x, y, width: 270, height: 100 });
const course = Array.from({ length: 21 }, (_, step) => ({ x: 340 + 50 * step, y: 130 }));

// In the second case the card covers y 70 to 170, so the candidate heights are 46 and 194, and 194
// is nearer to 130.
it.each([
  ['straight if nothing is in the way', [card(600, 300)], null],
  ['below a card that is in the way', [card(600, 70)], { left: 600, right: 870, y: 194 }],
  [
    'above two rows without a gap between them',
    [card(600, 70), card(600, 184)],
    { left: 600, right: 870, y: 46 },
  ],
  ['straight if cards are only beside its ends', [card(70, 70), card(1340, 70)], null],
])('a line of the process diagram avoids the cards in its way: it leads %s', (_, boxes, detour) => {
  expect(findDetourAroundCards(course, boxes)).toEqual(detour);
});
