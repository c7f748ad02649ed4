import type {
  FlowConnection,
  FlowGraph,
  FlowStage,
  FlowTargetAction,
} from '../../../../form/records/processRecords';

export interface Selection {
  kind: 'stage' | 'connection' | 'targetAction';
  id: string;
  /** Chosen from a list instead of the diagram, so that the element must be centred and enlarged. */
  isSought?: boolean;
}

/** The selected element with its current data. */
export type Selected =
  | { kind: 'stage'; item: FlowStage }
  | { kind: 'connection'; item: FlowConnection }
  | { kind: 'targetAction'; item: FlowTargetAction };

/** Null if nothing is selected, or if the selected element no longer exists. */
export function findSelectedElement(graph: FlowGraph, selection: Selection | null): Selected | null {
  if (!selection) return null;
  const { kind, id } = selection;
  const find = <Item extends { id: string }>(items: readonly Item[]) => items.find((item) => item.id === id);
  if (kind === 'stage') {
    const item = find(graph.nos);
    return item ? { kind, item } : null;
  }
  if (kind === 'connection') {
    const item = find(graph.arestas);
    return item ? { kind, item } : null;
  }
  const item = find(graph.acoes_alvo);
  return item ? { kind, item } : null;
}

/** Stages that use the form from which the viewer was opened. */
export const findStagesWithSelectedForm = ({ nos }: FlowGraph) =>
  nos.filter(({ is_selecionado }) => is_selecionado);
