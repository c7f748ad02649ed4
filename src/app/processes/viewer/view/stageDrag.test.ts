/*
 * Checks where a dragged card ends up when it meets the canvas edge or a second card.
 */
import { expect, it } from 'vitest';
import { getDraggedCardPosition } from './stageDrag';

/**
 * All cards are 270 wide, so beside the other card at 540 the last free x is 540 - 270 - 14 = 256;
 * at 257, x stays at 70.
 */
const card = (x: number, y: number) => ({ x, y, width: 270, height: 100 });

it.each([
  ['freely', { x: 90, y: 500 }, { x: 90, y: 500 }],
  ['only to the edge of the canvas', { x: -50, y: -50 }, { x: 20, y: 20 }],
  ['along another card that is in the way', { x: 400, y: 120 }, { x: 70, y: 120 }],
  ['until it touches another card', { x: 256, y: 70 }, { x: 256, y: 70 }],
  ['not closer if it would cover another card', { x: 257, y: 70 }, { x: 70, y: 70 }],
])('a dragged card of the process diagram never covers others: it moves %s', (_, wanted, place) => {
  const from = card(70, 70);
  const boxes = new Map([
    ['dragged', from],
    ['other', card(540, 70)],
  ]);
  expect(getDraggedCardPosition(boxes, 'dragged', from, wanted)).toEqual(place);
});
