/** Finds the stages and connections before and after a stage: the whole path, or only those next to it. */
import type { FlowConnection } from '../../../../form/records/processRecords';

/** Ids of stages and connections. */
export interface PathFocus {
  upstream: ReadonlySet<string>;
  downstream: ReadonlySet<string>;
}

export function findUpstreamAndDownstreamElements(
  stageId: string,
  connections: readonly FlowConnection[],
  isWholePath: boolean,
): PathFocus {
  // without returns to earlier stages, as these would connect all stages with each other
  const followed = isWholePath
    ? connections.filter(({ retornar_tarefa_anterior }) => !retornar_tarefa_anterior)
    : connections;
  const from = ({ origem_id }: FlowConnection) => origem_id;
  const to = ({ destino_id }: FlowConnection) => destino_id;
  return {
    upstream: collectReachableElements(stageId, followed, to, from, isWholePath),
    downstream: collectReachableElements(stageId, followed, from, to, isWholePath),
  };
}

type End = (connection: FlowConnection) => string | null;

function collectReachableElements(
  start: string,
  connections: readonly FlowConnection[],
  near: End,
  far: End,
  goesOn: boolean,
): Set<string> {
  const found = new Set<string>();
  const stages = [start];
  // `stages` grows during this loop
  for (const stage of stages) {
    for (const connection of connections) {
      if (near(connection) !== stage) continue;
      found.add(connection.id);
      const next = far(connection);
      if (!next || found.has(next)) continue;
      found.add(next);
      if (goesOn && next !== start) stages.push(next);
    }
  }
  return found;
}
