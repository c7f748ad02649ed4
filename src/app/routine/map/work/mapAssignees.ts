/*
 * Splits the map's items in two directions: by assignee, for the team's groups, and by target, for
 * who works at each place. Both take a person's key from assigneeGroupKey, so a key from one
 * result can be looked up in the other. They treat location differently: a group's targets hold
 * items with coordinates alone, while assigneesByTarget counts unlocated items too. Neither
 * changes the array it is given.
 */
import { assigneeGroupKey } from '../../../../form/executionLists/executionGroups';
import { ROUTINE_TEXT_COLLATOR } from '../../../../text/collation';
import type { RoutineMapItem } from './mapItems';
import { groupItemsByTarget, type MapTarget, sortMapTargets } from './mapTargets';

export interface MapAssigneeGroup {
  key: string;
  usuario_id: string | null;
  nome: string;
  /**
   * Counts located targets alone, so a member whose items all lack coordinates has 0 here and a
   * positive activityCount.
   */
  targetCount: number;
  activityCount: number;
  /**
   * Together with missingLocationCount this adds up to activityCount.
   */
  mappedActivityCount: number;
  missingLocationCount: number;
  targets: MapTarget[];
  /**
   * All of the member's items in the order they came in, with or without coordinates.
   */
  items: RoutineMapItem[];
}

/** Team members with the most targets come first. */
export function groupMapItemsByAssignee(items: readonly RoutineMapItem[]): MapAssigneeGroup[] {
  // The tuple type records that a group is created with its first item, which lets
  // buildAssigneeGroup read items[0] without a check.
  const assignees = new Map<string, [RoutineMapItem, ...RoutineMapItem[]]>();
  for (const item of items) {
    const { key } = assigneeGroupKey(item);
    const known = assignees.get(key);
    if (known) known.push(item);
    else assignees.set(key, [item]);
  }
  const { compare } = ROUTINE_TEXT_COLLATOR;
  // Ties fall through from targets to activities, then name, then key. With 3 targets each, a
  // member with 5 activities precedes one with 4. Keys are unique here, so the last comparison
  // gives namesakes a fixed order whatever the order of the items.
  return [...assignees.values()]
    .map(buildAssigneeGroup)
    .sort(
      (a, b) =>
        b.targetCount - a.targetCount ||
        b.activityCount - a.activityCount ||
        compare(a.nome, b.nome) ||
        (a.key < b.key ? -1 : 1),
    );
}

function buildAssigneeGroup(items: [RoutineMapItem, ...RoutineMapItem[]]): MapAssigneeGroup {
  const { key, usuario_id, designado_nome } = assigneeGroupKey(items[0]);
  const targets = sortMapTargets(groupItemsByTarget(items));
  // Counts what survived the grouping by target. With 5 items, 2 at one target, 2 at another and 1
  // without coordinates, targetCount is 2, mappedActivityCount 4 and missingLocationCount 1.
  const mappedActivityCount = targets.reduce((sum, target) => sum + target.items.length, 0);
  return {
    key,
    usuario_id,
    nome: designado_nome,
    targetCount: targets.length,
    activityCount: items.length,
    mappedActivityCount,
    missingLocationCount: items.length - mappedActivityCount,
    targets,
    items,
  };
}

export interface TargetAssignee {
  key: string;
  nome: string;
  /** Number of executions or reviews, including those without coordinates. */
  count: number;
}

/** Returns the assignees by target id. A target with more than one is shared. */
export function assigneesByTarget(items: readonly RoutineMapItem[]): Map<string, TargetAssignee[]> {
  const found = new Map<string, TargetAssignee[]>();
  for (const item of items) {
    const { key, designado_nome: nome } = assigneeGroupKey(item);
    // The list is stored before it is filled; later pushes and counts reach the map because it
    // holds the same array.
    const assignees = found.get(item.alvo_id) ?? [];
    found.set(item.alvo_id, assignees);
    const known = assignees.find((assignee) => assignee.key === key);
    if (known) known.count += 1;
    else assignees.push({ key, nome, count: 1 });
  }
  for (const assignees of found.values()) {
    // Sorts in place, so the lists inside the map are reordered without being set again.
    assignees.sort((a, b) => ROUTINE_TEXT_COLLATOR.compare(a.nome, b.nome));
  }
  return found;
}
