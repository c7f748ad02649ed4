import { expect, it } from 'vitest';
import { findDetourAroundCards } from './detour';

const card = (x: number, y: number) => ({ x, y, width: 270, height: 100 });
const course = Array.from({ length: 21 }, (_, step) => ({ x: 340 + 50 * step, y: 130 }));

it.each([
  ['a free course', [card(600, 300)], null],
  ['a card in the way', [card(600, 70)], { left: 600, right: 870, y: 194 }],
  ['no room between two rows', [card(600, 70), card(600, 184)], { left: 600, right: 870, y: 46 }],
  ['a card beside its ends', [card(70, 70), card(1340, 70)], null],
])('leads a line around cards: %s', (_, boxes, detour) => {
  expect(findDetourAroundCards(course, boxes)).toEqual(detour);
});
