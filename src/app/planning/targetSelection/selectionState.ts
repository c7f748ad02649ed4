/**
 * The selected targets: either single ones by id, or all results of a filter except some. The server runs the filter
 * again when it needs these results.
 */
import type { TargetChoice } from '../../../client/records/targetChoice';
import type { StoredFilters } from './selectionFilters';
import { isTargetSelectable } from './targetChoice';

export interface FilteredTargetSelection {
  filters: StoredFilters;
  /** Results that the user has deselected. */
  excludedIds: string[];
  /** Number of results, including the deselected ones. */
  total: number;
}

export interface SelectionState {
  isSingle: boolean;
  /** In the order of selection; empty if `capture` is set. */
  ids: string[];
  /** Loaded targets by id. Some selected ones may be missing. */
  known: Record<string, TargetChoice>;
  capture: FilteredTargetSelection | null;
}

export type SelectionAction =
  /** Selects the targets, or deselects them if all are selected. */
  | { type: 'toggled'; targets: TargetChoice[] }
  /** Selects or deselects results by id, as their rows may not be loaded. */
  | { type: 'resultsToggled'; ids: string[] }
  | { type: 'resultsRead'; targets: TargetChoice[] }
  | { type: 'resultsCaptured'; filters: StoredFilters; total: number }
  | { type: 'unavailableHidden' }
  | { type: 'cleared' };

export function createTargetSelection(
  isSingle: boolean,
  selected: TargetChoice[],
  capture: FilteredTargetSelection | null = null,
): SelectionState {
  return { isSingle, ids: selected.map(({ id }) => id), known: indexTargetsById(selected), capture };
}

const indexTargetsById = (targets: TargetChoice[]) =>
  Object.fromEntries(targets.map((target) => [target.id, target]));

export function isTargetSelected({ ids, capture }: SelectionState, id: string): boolean {
  return capture ? !capture.excludedIds.includes(id) : ids.includes(id);
}

export function countSelectedTargets({ ids, capture }: SelectionState): number {
  return capture ? Math.max(0, capture.total - capture.excludedIds.length) : ids.length;
}

export function targetSelectionReducer(state: SelectionState, action: SelectionAction): SelectionState {
  switch (action.type) {
    case 'toggled': {
      const targets = action.targets.filter(isTargetSelectable);
      const known = { ...state.known, ...indexTargetsById(targets) };
      return toggleSelectedIds(
        { ...state, known },
        targets.map(({ id }) => id),
      );
    }
    case 'resultsToggled':
      return toggleSelectedIds(state, action.ids);
    case 'resultsRead': {
      const found = indexTargetsById(action.targets);
      return { ...state, ids: Object.keys(found), known: { ...state.known, ...found }, capture: null };
    }
    case 'resultsCaptured':
      return {
        ...state,
        ids: [],
        capture: { filters: action.filters, excludedIds: [], total: action.total },
      };
    case 'unavailableHidden':
      return { ...state, ids: state.ids.filter((id) => state.known[id]?.selecionavel !== false) };
    case 'cleared':
      return { ...state, ids: [], capture: null };
  }
}

function toggleSelectedIds(state: SelectionState, ids: string[]): SelectionState {
  const { isSingle, capture } = state;
  const isAdded = !ids.every((id) => isTargetSelected(state, id));
  const without = (list: string[]) => list.filter((id) => !ids.includes(id));
  if (capture) {
    const others = without(capture.excludedIds);
    return { ...state, capture: { ...capture, excludedIds: isAdded ? others : [...others, ...ids] } };
  }
  if (isSingle) return { ...state, ids: isAdded ? ids.slice(0, 1) : [] };
  return { ...state, ids: isAdded ? [...new Set([...state.ids, ...ids])] : without(state.ids) };
}
