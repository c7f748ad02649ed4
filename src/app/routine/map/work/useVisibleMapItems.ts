/*
 * Derives what the map and its panels show from the items and the selection, without keeping state
 * of its own. Items are grouped by member, narrowed to the highlighted member if there is one, and
 * then grouped by target. The selected target and the cluster are looked up among those visible
 * targets, so a selection that is no longer visible counts as none.
 */
import { useMemo } from 'react';
import { mapStatusSegments } from '../markers/statusSegments';
import { assigneesByTarget, groupMapItemsByAssignee } from './mapAssignees';
import type { RoutineMapViewProps } from './mapItems';
import type { MapSelection } from './mapSelection';
import { getItemCoordinates, groupItemsByTarget, sortMapTargets } from './mapTargets';

/** Returns the items on the map, grouped by target and team member, and what is selected. */
export function useVisibleMapItems({ items, tab, scope }: RoutineMapViewProps, detail: MapSelection) {
  const isTeam = scope === 'EQUIPE';
  const { targetId, clusterIds, isClusterListOpen, expandedKeys, highlightedKey } = detail;
  // Outside the team's scope there are no groups, so no member can be found as highlighted and all
  // items stay visible.
  const groups = useMemo(() => (isTeam ? groupMapItemsByAssignee(items) : []), [items, isTeam]);
  // Built from all items rather than the shown ones, so a shared target still lists its other
  // assignees while one member is highlighted.
  const assignees = useMemo(() => assigneesByTarget(items), [items]);

  const highlighted = groups.find(({ key }) => key === highlightedKey) ?? null;
  // A highlighted key whose member has gone from the items falls back to the full list. The
  // group's array stays the same object until groups is rebuilt, which keeps the memos below
  // valid.
  const shown = highlighted?.items ?? items;
  const targets = useMemo(() => groupItemsByTarget(shown), [shown]);
  const sortedTargets = useMemo(() => sortMapTargets(targets), [targets]);
  const clusterTargets = useMemo(
    () => targets.filter(({ id }) => clusterIds.includes(id)),
    [targets, clusterIds],
  );

  // Some hooks are called inside this object, so an early return above it would break React's
  // fixed order of hooks.
  return {
    isTeam,
    groups,
    assignees,
    highlighted,
    expandedKeys,
    targets,
    sortedTargets,
    unlocatedCount: useMemo(() => shown.filter((item) => !getItemCoordinates(item)).length, [shown]),
    segments: useMemo(() => mapStatusSegments(shown, tab), [shown, tab]),
    selected: targets.find(({ id }) => id === targetId) ?? null,
    /** Targets of the cluster that was pressed last, even while one of them is open. */
    clusterTargets,
    isClusterShown: isClusterListOpen && clusterTargets.length > 0,
  };
}
