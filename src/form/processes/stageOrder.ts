/** In which order the stages of a process follow each other, whatever loops somebody has built into it. */
import { groupBy } from '../../text/data/groupBy';

export interface Step {
  id: string;
  from: string;
  to: string;
}

interface StageOrder {
  /** The longest way from an entry, for the stages to which one leads. */
  levels: Map<string, number>;
  /** The steps that close a loop, in the order in which they are come upon. */
  backward: Set<string>;
}

/** Loops are looked for from the entries on, so that the step back closes one and not the step into it. */
export function orderStages(stages: string[], entries: string[], steps: Step[]): StageOrder {
  const stepsFrom = groupBy(steps, ({ from }) => from);
  const backward = new Set<string>();
  const visited = new Set<string>();
  const path = new Set<string>();
  /** Each stage after all that follow it. */
  const finished: string[] = [];

  function follow(stage: string) {
    visited.add(stage);
    path.add(stage);
    for (const { id, to } of stepsFrom.get(stage) ?? []) {
      if (path.has(to)) backward.add(id);
      else if (!visited.has(to)) follow(to);
    }
    path.delete(stage);
    finished.push(stage);
  }
  for (const stage of [...entries, ...stages]) if (!visited.has(stage)) follow(stage);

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

export function leadsTo(steps: Map<string, Step[]>, from: string, to: string): boolean {
  const reached = new Set([from]);
  // a set hands out what is added to it meanwhile, too
  for (const stage of reached) for (const step of steps.get(stage) ?? []) reached.add(step.to);
  return reached.has(to);
}
