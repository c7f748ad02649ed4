/** State of the process diagram: its layout, the selection and the highlighted path. */
import { useEffect, useEffectEvent, useLayoutEffect, useMemo, useState } from 'react';
import type { FlowGraph } from '../../../../form/records/processRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import { buildFlowGeometry, type FlowGeometry } from '../../drawing/geometry';
import { type Box, type Placement, type Point, placeStages } from '../../drawing/placement';
import { useProcessTerms } from '../../drawing/processTerms';
import { getDiagramBounds } from '../camera/flowBounds';
import { FlowCamera } from '../camera/flowCamera';
import { type FlowIssues, findFlowIssues } from './flowIssues';
import { buildFlowLines, type FlowLines } from './flowLines';
import type { FlowSettings } from './flowSettings';
import { findUpstreamAndDownstreamElements, type PathFocus } from './pathFocus';
import { findSelectedElement, findStagesWithSelectedForm, type Selected, type Selection } from './selection';

export interface FlowView {
  graph: FlowGraph;
  words: PortalWords;
  placement: Placement;
  geometry: FlowGeometry;
  lines: FlowLines;
  issues: FlowIssues;
  camera: FlowCamera;
  selected: Selected | null;
  /** The stage that was selected last, to which the user can return. */
  lastStageId: string | null;
  /** The path through the selected stage. */
  focus: PathFocus | null;
  /** The connection under the pointer, in the diagram or in a list. */
  hoveredId: string | null;
  act: FlowActions;
}

/** Functions that never change, so that passing them on causes no rerender. */
export interface FlowActions {
  select(selection: Selection): void;
  /** Clears the selection and shows the whole diagram. */
  clear(): void;
  /** Clears the selection without moving the diagram. */
  deselect(): void;
  hover(connectionId: string | null): void;
}

interface FlowDiagramOptions {
  /** Null while nothing is loaded. */
  graph: FlowGraph | null;
  /** Changes when another process, form or depth is shown. */
  key: string;
  settings: FlowSettings;
  /** Whether the details panel fits beside the diagram. */
  isWide: boolean;
}

const NO_FORM = { id: '', codigo: '', nome: '', ativo: true };
const EMPTY_GRAPH: FlowGraph = {
  formulario_origem: NO_FORM,
  formulario_selecionado: NO_FORM,
  formularios_raiz: [],
  modo: 'cadeia',
  profundidade_maxima: 0,
  nos: [],
  arestas: [],
  acoes_alvo: [],
  ciclos: [],
  alertas: [],
};

export function useFlowDiagram({ graph: shown, key, settings, isWide }: FlowDiagramOptions): FlowView {
  const { moved, isWholePath } = settings;
  const graph = shown ?? EMPTY_GRAPH;
  const words = useProcessTerms();
  const placement = useMemo(() => placeStages(graph, words), [graph, words]);
  const geometry = useMemo(() => buildFlowGeometry(graph, placement, moved), [graph, placement, moved]);
  const lines = useMemo(() => buildFlowLines(graph, geometry, words), [graph, geometry, words]);
  const issues = useMemo(() => findFlowIssues(graph), [graph]);

  const [camera] = useState(() => new FlowCamera());
  useLayoutEffect(
    () => camera.setDrawingBounds(getDiagramBounds(geometry, graph.arestas)),
    [camera, geometry, graph],
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new process is first shown as a whole
  useLayoutEffect(() => camera.fitDrawingToWindow(), [camera, key, graph.nos.length]);

  const [chosen, setChosen] = useState<{ selection: Selection | null } | null>(null);
  const [lastStageId, setLastStageId] = useState<string | null>(null);
  const [shownKey, setShownKey] = useState(key);
  if (key !== shownKey) {
    setShownKey(key);
    setChosen(null);
    setLastStageId(null);
  }
  const first = useMemo(() => (isWide ? getInitialSelection(graph) : null), [isWide, graph]);
  const selection = chosen ? chosen.selection : first;
  const selected = useMemo(() => findSelectedElement(graph, selection), [graph, selection]);
  const stageId = selected?.kind === 'stage' ? selected.item.id : null;
  const focus = useMemo(
    () => (stageId ? findUpstreamAndDownstreamElements(stageId, graph.arestas, isWholePath) : null),
    [stageId, graph, isWholePath],
  );

  const showSelection = useEffectEvent(() => {
    const place = selection && findElementPosition(selection, geometry.boxes, lines);
    if (!place) return;
    if (selection.kind === 'stage' || selection.isSought) camera.zoomToPoint(place);
    else camera.revealPoint(place);
  });
  useEffect(() => {
    if (chosen) showSelection();
  }, [chosen]);

  const [hoveredId, hover] = useState<string | null>(null);
  const act = useMemo<FlowActions>(() => {
    function choose(selection: Selection | null) {
      setChosen({ selection });
      // an element that disappears under the pointer sends no event that ends the hover
      hover(null);
    }
    return {
      select(selection) {
        choose(selection);
        if (selection.kind === 'stage') setLastStageId(selection.id);
      },
      clear() {
        choose(null);
        setLastStageId(null);
        camera.fitDrawingToWindow();
      },
      deselect: () => choose(null),
      hover,
    };
  }, [camera]);

  return {
    graph,
    words,
    placement,
    geometry,
    lines,
    issues,
    camera,
    selected,
    lastStageId,
    focus,
    hoveredId,
    act,
  };
}

/** Initial selection: the stage of the form from which the user came, if there is only one. */
function getInitialSelection(graph: FlowGraph): Selection | null {
  const [stage, ...others] = findStagesWithSelectedForm(graph);
  return stage && others.length === 0 ? { kind: 'stage', id: stage.id } : null;
}

function findElementPosition(
  { kind, id }: Selection,
  boxes: ReadonlyMap<string, Box>,
  lines: FlowLines,
): Point | undefined {
  if (kind === 'connection') return lines.byId.get(id)?.label;
  const box = boxes.get(id);
  return box && { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}
