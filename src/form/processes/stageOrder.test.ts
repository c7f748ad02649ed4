/*
 * Checks the levels and backward steps that `computeStageOrder` finds in small graphs written as
 * text, where `order` uses each pair of letters as the step's id too.
 */
import { expect, it } from 'vitest';
import { computeStageOrder } from './stageOrder';

/** "AB CD" means a step from A to B and one from C to D. Stages are listed alphabetically, whatever the entry. */
const order = (text: string, entries = ['A']) => {
  const steps = text.split(' ').map((id) => ({ id, from: id.slice(0, 1), to: id.slice(1) }));
  const stages = [...new Set(text.replaceAll(' ', ''))].sort();
  const { levels, backward } = computeStageOrder(stages, entries, steps);
  return { levels: Object.fromEntries(levels), backward: [...backward] };
};

// In the first case D is at 3 by the path ABCD, although AD alone would give 1.
it.each([
  ['several paths', 'AB AC BC CD AD', { A: 0, B: 1, C: 2, D: 3 }, []],
  ['a loop', 'AB BC CD DB DE', { A: 0, B: 1, C: 2, D: 3, E: 4 }, ['DB']],
  ['a stage that leads to itself', 'AB BB BC', { A: 0, B: 1, C: 2 }, ['BB']],
  ['two overlapping loops', 'AB BC CB CD DA', { A: 0, B: 1, C: 2, D: 3 }, ['CB', 'DA']],
  ['unreachable stages', 'AB CD DB', { A: 0, B: 1 }, []],
])('places each stage of a process after those that lead to it: %s', (_, steps, levels, backward) => {
  expect(order(steps)).toEqual({ levels, backward });
});

it('marks the step that leads back to a process’s first stage, even if that stage is listed last', () => {
  // The search starts at C and meets it again through BC; starting at A would mark CA instead.
  expect(order('AB BC CA', ['C'])).toEqual({ levels: { C: 0, A: 1, B: 2 }, backward: ['BC'] });
});

it('orders a process of 100 stages that all lead back to the first one', () => {
  const letters = Array.from({ length: 100 }, (_, index) => String.fromCharCode(0x4e00 + index));
  // The last letter has no successor, so both its steps lead to the first and share one id.
  const steps = letters.flatMap((letter, index) => [
    `${letter}${letters[index + 1] ?? letters[0]}`,
    `${letter}${letters[0]}`,
  ]);
  const { levels } = order(steps.join(' '), letters.slice(0, 1));
  expect(letters.map((letter) => levels[letter])).toEqual(letters.map((_, index) => index));
});
