/*
 * Runs sequences of actions through the reducer and checks both forms of selection: ids chosen one
 * by one, and all results of a filter less the excluded ones. Each table row gives the actions and
 * the state expected after the last of them.
 */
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

describe('selecting single targets', () => {
  // Every row starts with `a` selected. A toggle deselects only if all of its targets are selected
  // already: `c, a, b` therefore adds the missing two behind `a`, while `a, b` after `b` empties
  // the selection. A toggle of nothing but unavailable targets changes nothing.
  it.each<[string, boolean, SelectionAction[], string[]]>([
    ['replaces the target if only one is allowed', true, [toggled(b)], ['b']],
    ['removes a target that is clicked again', true, [toggled(a)], []],
    ['adds targets in the order of the clicks', false, [toggled(c), toggled(b)], ['a', 'c', 'b']],
    ['adds the rest of a page', false, [toggled(c, a, b)], ['a', 'c', 'b']],
    ['removes a whole page', false, [toggled(b), toggled(a, b)], []],
    ['ignores unavailable targets', false, [toggled(refused), toggled(refused, b)], ['a', 'b']],
    ['is replaced by a filter’s results', false, [{ type: 'resultsRead', targets: [b, c] }], ['b', 'c']],
  ])('when the user selects targets, the selection %s', (_what, isSingle, actions, ids) => {
    expect(actions.reduce(targetSelectionReducer, createTargetSelection(isSingle, [a])).ids).toEqual(ids);
  });

  it('deselects unavailable targets when they are hidden', () => {
    // Creating a selection doesn't filter its targets, so an unavailable one can be in it from the
    // start.
    const state = createTargetSelection(false, [a, refused]);
    expect(targetSelectionReducer(state, { type: 'unavailableHidden' }).ids).toEqual(['a']);
  });
});

describe('selecting all results of a filter', () => {
  const filters = { status: 'true' };
  // Starts with `a` selected to show that capturing the results empties the single ids.
  const all = targetSelectionReducer(createTargetSelection(false, [a]), {
    type: 'resultsCaptured',
    filters,
    total: 250,
  });

  // Here a toggle works on the exclusions: with `a` excluded, toggling `a, b, c` brings `a` back
  // and excludes none, so the count returns to 250.
  it.each<[string, SelectionAction[], string[], number]>([
    ['without changes', [], [], 250],
    ['after two are excluded', [toggled(a), toggled(b)], ['a', 'b'], 248],
    ['after one of two excluded ones is selected again', [toggled(a), toggled(b), toggled(a)], ['b'], 249],
    ['after a page with an excluded one is selected', [toggled(a), toggled(a, b, c)], [], 250],
    ['after a page is excluded', [toggled(a, b, c)], ['a', 'b', 'c'], 247],
  ])('counts how many results of a filter are selected %s', (_what, actions, excludedIds, count) => {
    const state = actions.reduce(targetSelectionReducer, all);
    expect(state).toMatchObject({ ids: [], capture: { filters, total: 250, excludedIds } });
    expect(countSelectedTargets(state)).toBe(count);
  });

  it('clearing the selection also clears the selected results of a filter', () => {
    expect(targetSelectionReducer(all, { type: 'cleared' })).toMatchObject({ ids: [], capture: null });
  });
});
