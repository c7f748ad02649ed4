import type {
  FlowConnection,
  FlowGraph,
  FlowStage,
  FlowTargetAction,
} from '../../../../form/records/processRecords';

export interface Selection {
  kind: 'stage' | 'connection' | 'targetAction';
  id: string;
  /** Somebody looks for it, and didn't just point at it: it comes into the middle, large enough to be read. */
  isSought?: boolean;
}

/** With what is known of it now. */
export type Selected =
  | { kind: 'stage'; item: FlowStage }
  | { kind: 'connection'; item: FlowConnection }
  | { kind: 'targetAction'; item: FlowTargetAction };

/** Null also for what has gone since. */
export function selectedIn(graph: FlowGraph, selection: Selection | null): Selected | null {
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

/** The stages in which the form is filled from which somebody looks at the process. */
export const stagesOfForm = ({ nos }: FlowGraph) => nos.filter(({ is_selecionado }) => is_selecionado);
