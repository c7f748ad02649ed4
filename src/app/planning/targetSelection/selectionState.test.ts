import { describe, expect, it } from 'vitest';
import {
  countSelectedTargets,
  createTargetSelection,
  type SelectionAction,
  targetSelectionReducer,
} from './selectionState';
import { targetWith } from './testTargets';

const [a, b, c] = [targetWith({ id: 'a' }), targetWith({ id: 'b' }), targetWith({ id: 'c' })];
const refused = targetWith({ id: 'x', selecionavel: false });
const toggled = (...targets: (typeof a)[]): SelectionAction => ({ type: 'toggled', targets });

describe('one by one', () => {
  it.each<[string, boolean, SelectionAction[], string[]]>([
    ['another one takes the place of the only one', true, [toggled(b)], ['b']],
    ['the only one again leaves none', true, [toggled(a)], []],
    ['more are added in their order', false, [toggled(c), toggled(b)], ['a', 'c', 'b']],
    ['the rest of a page is added', false, [toggled(c, a, b)], ['a', 'c', 'b']],
    ['a whole page is taken away', false, [toggled(b), toggled(a, b)], []],
    ['what can’t be chosen isn’t', false, [toggled(refused), toggled(refused, b)], ['a', 'b']],
    ['results of a filter replace the choice', false, [{ type: 'resultsRead', targets: [b, c] }], ['b', 'c']],
  ])('%s', (_what, isSingle, actions, ids) => {
    expect(actions.reduce(targetSelectionReducer, createTargetSelection(isSingle, [a])).ids).toEqual(ids);
  });

  it('forgets what can no longer be chosen when it is hidden', () => {
    const state = createTargetSelection(false, [a, refused]);
    expect(targetSelectionReducer(state, { type: 'unavailableHidden' }).ids).toEqual(['a']);
  });
});

describe('all results of a filter', () => {
  const filters = { status: 'true' };
  const all = targetSelectionReducer(createTargetSelection(false, [a]), {
    type: 'resultsCaptured',
    filters,
    total: 250,
  });

  it.each<[string, SelectionAction[], string[], number]>([
    ['all of them', [], [], 250],
    ['without some', [toggled(a), toggled(b)], ['a', 'b'], 248],
    ['one of these again', [toggled(a), toggled(b), toggled(a)], ['b'], 249],
    ['the rest of a page again', [toggled(a), toggled(a, b, c)], [], 250],
    ['without a page', [toggled(a, b, c)], ['a', 'b', 'c'], 247],
  ])('%s', (_what, actions, excludedIds, count) => {
    const state = actions.reduce(targetSelectionReducer, all);
    expect(state).toMatchObject({ ids: [], capture: { filters, total: 250, excludedIds } });
    expect(countSelectedTargets(state)).toBe(count);
  });

  it('ends with the choice', () => {
    expect(targetSelectionReducer(all, { type: 'cleared' })).toMatchObject({ ids: [], capture: null });
  });
});
