import { expect, it } from 'vitest';
import { computeStageOrder } from './stageOrder';

/** "AB CD" means a step from A to B and one from C to D. Stages are listed alphabetically, whatever the entry. */
const order = (text: string, entries = ['A']) => {
  const steps = text.split(' ').map((id) => ({ id, from: id.slice(0, 1), to: id.slice(1) }));
  const stages = [...new Set(text.replaceAll(' ', ''))].sort();
  const { levels, backward } = computeStageOrder(stages, entries, steps);
  return { levels: Object.fromEntries(levels), backward: [...backward] };
};

it.each([
  ['the longest way counts', 'AB AC BC CD AD', { A: 0, B: 1, C: 2, D: 3 }, []],
  ['a loop moves nothing', 'AB BC CD DB DE', { A: 0, B: 1, C: 2, D: 3, E: 4 }, ['DB']],
  ['a stage may lead to itself', 'AB BB BC', { A: 0, B: 1, C: 2 }, ['BB']],
  ['two loops share a way', 'AB BC CB CD DA', { A: 0, B: 1, C: 2, D: 3 }, ['CB', 'DA']],
  ['nothing leads to some', 'AB CD DB', { A: 0, B: 1 }, []],
])('orders stages: %s', (_, steps, levels, backward) => {
  expect(order(steps)).toEqual({ levels, backward });
});

it('blames the step back to the entry for a loop, wherever the entry stands in the list', () => {
  expect(order('AB BC CA', ['C'])).toEqual({ levels: { C: 0, A: 1, B: 2 }, backward: ['BC'] });
});

it('orders long processes in which everything leads back', () => {
  const letters = Array.from({ length: 100 }, (_, index) => String.fromCharCode(0x4e00 + index));
  const steps = letters.flatMap((letter, index) => [
    `${letter}${letters[index + 1] ?? letters[0]}`,
    `${letter}${letters[0]}`,
  ]);
  const { levels } = order(steps.join(' '), letters.slice(0, 1));
  expect(letters.map((letter) => levels[letter])).toEqual(letters.map((_, index) => index));
});
