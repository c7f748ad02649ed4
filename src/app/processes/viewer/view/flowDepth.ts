/*
 * Cuts a flow graph down to the stages within a depth, along with everything that refers to the
 * others.
 */
import type { FlowGraph } from '../../../../form/records/processRecords';
import type { Depth } from '../../source/useLoadConnectedForms';

/** Removes all stages that are more than `depth` levels from the start. */
export function limitGraphDepth(graph: FlowGraph, depth: Depth): FlowGraph {
  // Returns the same object, so code that compares references sees no change.
  if (depth === 'complete') return graph;
  // The limit is inclusive: depth 1 keeps levels 0 and 1.
  const nos = graph.nos.filter(({ nivel }) => nivel <= depth);
  const ids = new Set(nos.map(({ id }) => id));
  const isShown = (id: string) => ids.has(id);
  // A connection without a target stage needs only its origin to be shown; loops need both ends.
  return {
    ...graph,
    nos,
    arestas: graph.arestas.filter(
      ({ origem_id, destino_id }) => isShown(origem_id) && (!destino_id || isShown(destino_id)),
    ),
    acoes_alvo: graph.acoes_alvo.filter(({ origem_id }) => isShown(origem_id)),
    ciclos: graph.ciclos.filter(({ origem_id, destino_id }) => isShown(origem_id) && isShown(destino_id)),
    alertas: graph.alertas.filter(({ formulario_id }) => isShown(formulario_id)),
  };
}
