/** Sorts the stages of a process into levels, even if its steps form loops. */
import { groupBy } from '../../text/data/groupBy';

export interface Step {
  id: string;
  from: string;
  to: string;
}

interface StageOrder {
  /** Length of the longest path from an entry to each stage that can be reached from one. */
  levels: Map<string, number>;
  /** Ids of the steps that close a loop, in the order in which they are found. */
  backward: Set<string>;
}

/**
 * Starts at the entries, so that the step back to an earlier stage counts as closing the loop, not a step that leads
 * into it.
 */
export function computeStageOrder(stages: string[], entries: string[], steps: Step[]): StageOrder {
  const stepsFrom = groupBy(steps, ({ from }) => from);
  const backward = new Set<string>();
  const visited = new Set<string>();
  const path = new Set<string>();
  /** Depth-first post-order: each stage comes after all that follow it. */
  const finished: string[] = [];

  function visitStage(stage: string) {
    visited.add(stage);
    path.add(stage);
    for (const { id, to } of stepsFrom.get(stage) ?? []) {
      if (path.has(to)) backward.add(id);
      else if (!visited.has(to)) visitStage(to);
    }
    path.delete(stage);
    finished.push(stage);
  }
  for (const stage of [...entries, ...stages]) if (!visited.has(stage)) visitStage(stage);

  const levels = new Map(entries.map((entry) => [entry, 0]));
  for (const stage of finished.reverse()) {
    const level = levels.get(stage);
    if (level === undefined) continue;
    for (const { id, to } of stepsFrom.get(stage) ?? []) {
      if (!backward.has(id)) levels.set(to, Math.max(level + 1, levels.get(to) ?? 0));
    }
  }
  return { levels, backward };
}

export function isStageReachable(steps: Map<string, Step[]>, from: string, to: string): boolean {
  const reached = new Set([from]);
  // iterating a set includes items that are added meanwhile
  for (const stage of reached) for (const step of steps.get(stage) ?? []) reached.add(step.to);
  return reached.has(to);
}
