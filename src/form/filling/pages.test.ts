/*
 * Checks the order of sections and their division into pages.
 */
import { expect, test } from 'vitest';
import { section } from '../testForm';
import { compareByOrderThenId, paginateSections } from './pages';

test('starts a new page of the form at each section whose setting asks for one', () => {
  const a = section('a', [], { nova_pagina: true, ordem: 1 });
  const b = section('b', [], { ordem: 2 });
  const c = section('c', [], { nova_pagina: true, ordem: 10 });
  const d = section('d', [], { ordem: 10 });
  // c and d tie at 10, so the id decides.
  const inOrder = [d, c, b, a].sort(compareByOrderThenId);
  expect(paginateSections(inOrder)).toEqual([
    [a, b],
    [c, d],
  ]);
  // The setting of a adds no empty page before it, as no page is open yet.
  expect(paginateSections([a, b, d])).toEqual([[a, b, d]]);
  expect(paginateSections([])).toEqual([]);
});
