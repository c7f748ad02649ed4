import { expect, it } from 'vitest';
import { getDraggedCardPosition } from './stageDrag';

const card = (x: number, y: number) => ({ x, y, width: 270, height: 100 });

it.each([
  ['freely', { x: 90, y: 500 }, { x: 90, y: 500 }],
  ['not out of the canvas', { x: -50, y: -50 }, { x: 20, y: 20 }],
  ['along a card that is in its way', { x: 400, y: 120 }, { x: 70, y: 120 }],
  ['up to a card, but not over it', { x: 256, y: 70 }, { x: 256, y: 70 }],
  ['no nearer than that', { x: 257, y: 70 }, { x: 70, y: 70 }],
])('lets a card slide %s', (_, wanted, place) => {
  const from = card(70, 70);
  const boxes = new Map([
    ['dragged', from],
    ['other', card(540, 70)],
  ]);
  expect(getDraggedCardPosition(boxes, 'dragged', from, wanted)).toEqual(place);
});
