/**
 * Automatic layout of a process: a column for each level, and each stage close to those that lead to it. Cards that the
 * user drags never move the others.
 */
import type { FlowGraph, FlowStage } from '../../../form/records/processRecords';
import { groupBy } from '../../../text/data/groupBy';
import type { PortalWords } from '../../core/vocabulary/portalWords';
import { estimateLabelWidth, getConnectionLabel } from './flowLabels';
import { leadsToEarlierStage } from './leadsToEarlierStage';

export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** Top left corner and size of a card. */
export type Box = Point & Size;

export interface Placement {
  boxes: ReadonlyMap<string, Box>;
  canvas: Size;
}

const STAGE_WIDTH = 270;
const STAGE_MIN_HEIGHT = 100;
/** Height of a card's padding and of its last row, which shows whether the stage is active. */
const FRAME_HEIGHT = 50;
export const COLUMN_GAP = 200;
const ROW_GAP = 82;
const START = 70;
const SMALLEST_CANVAS: Size = { width: 1200, height: 700 };
const CANVAS_MARGIN = 260;

const codes = new Intl.Collator('pt-BR');
const compareStageCodes = (a: FlowStage, b: FlowStage) => codes.compare(a.codigo, b.codigo);
const compareStartStages = (a: FlowStage, b: FlowStage) =>
  Number(b.is_raiz) - Number(a.is_raiz) ||
  Number(b.is_selecionado) - Number(a.is_selecionado) ||
  compareStageCodes(a, b);

export function placeStages(graph: FlowGraph, words: PortalWords): Placement {
  const gaps = getColumnGaps(graph, words);
  const heights = estimateStageHeights(graph);
  const leadingTo = groupBy(
    graph.arestas.filter(({ retornar_tarefa_anterior }) => !retornar_tarefa_anterior),
    ({ destino_id }) => destino_id,
  );
  const boxes = new Map<string, Box>();
  /** Average position of the stages that lead to this one. */
  const preferredY = ({ id }: FlowStage) => {
    const before = (leadingTo.get(id) ?? []).flatMap(({ origem_id }) => boxes.get(origem_id) ?? []);
    if (before.length === 0) return START;
    return Math.round(before.reduce((sum, { y }) => sum + y, 0) / before.length);
  };

  let x = START;
  const columns = [...groupBy(graph.nos, ({ nivel }) => nivel)].sort(([a], [b]) => a - b);
  for (const [level, stages] of columns) {
    const column = stages.map((stage) => ({ stage, y: preferredY(stage) }));
    column.sort(
      (a, b) => a.y - b.y || (level === 0 ? compareStartStages : compareStageCodes)(a.stage, b.stage),
    );
    let free = START;
    for (const { stage, y } of column) {
      const height = heights.get(stage.id) ?? STAGE_MIN_HEIGHT;
      const box = { x, y: Math.max(y, free), width: STAGE_WIDTH, height };
      boxes.set(stage.id, box);
      free = box.y + height + ROW_GAP;
    }
    x += STAGE_WIDTH + (gaps.get(level) ?? COLUMN_GAP);
  }
  return { boxes, canvas: getCanvasSize(boxes.values(), SMALLEST_CANVAS) };
}

/** Canvas size with room for the lines around the cards. */
export function getCanvasSize(boxes: Iterable<Box>, smallest: Size): Size {
  let { width, height } = smallest;
  for (const box of boxes) {
    width = Math.max(width, box.x + box.width + CANVAS_MARGIN);
    height = Math.max(height, box.y + box.height + CANVAS_MARGIN);
  }
  return { width, height };
}

const mapStageIdsToLevels = ({ nos }: FlowGraph) => new Map(nos.map(({ id, nivel }) => [id, nivel]));

/** Width of the gap after each column, by level: the labels of the lines must fit. */
function getColumnGaps(graph: FlowGraph, words: PortalWords): Map<number, number> {
  const levels = mapStageIdsToLevels(graph);
  const gaps = new Map<number, number>();
  for (const connection of graph.arestas) {
    const level = levels.get(connection.origem_id) ?? Number.POSITIVE_INFINITY;
    const leadsOn = (levels.get(connection.destino_id) ?? 0) > level;
    if (!leadsOn || connection.retornar_tarefa_anterior) continue;
    const needed = estimateLabelWidth(getConnectionLabel(connection, words)) + 20;
    gaps.set(level, Math.max(needed, gaps.get(level) ?? COLUMN_GAP));
  }
  return gaps;
}

/** Estimates the heights from the content of the cards, as the layout is needed before they are rendered. */
function estimateStageHeights(graph: FlowGraph): Map<string, number> {
  const returning = findStagesWithReturns(graph);
  const acting = new Set(graph.acoes_alvo.map(({ origem_id }) => origem_id));
  return new Map(
    graph.nos.map((stage) => {
      const { id, nome, is_raiz, is_selecionado, exige_revisao_superior } = stage;
      const marks = [is_raiz, is_selecionado, exige_revisao_superior].filter(Boolean).length;
      const marksHeight = marks > 1 ? 46 : 24;
      const nameHeight = nome.trim().length > 20 ? 38 : 24;
      const moreHeight = (returning.has(id) ? 28 : 0) + (acting.has(id) ? 36 : 0);
      return [id, Math.max(STAGE_MIN_HEIGHT, FRAME_HEIGHT + marksHeight + nameHeight + moreHeight)];
    }),
  );
}

/** Stages with connections back to earlier stages: their cards have one more row. */
function findStagesWithReturns({ arestas }: FlowGraph): Set<string | null> {
  return new Set(
    arestas.filter(leadsToEarlierStage).flatMap(({ origem_id, destino_id }) => [origem_id, destino_id]),
  );
}
