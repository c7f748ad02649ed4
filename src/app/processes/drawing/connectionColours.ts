/** Line styles of connections in a process diagram, by their type and by what is selected. */
import type { Palette } from '@mui/material';
import type { FlowConnection } from '../../../form/records/processRecords';

export interface ReturnColours {
  bg: string;
  color: string;
  border: string;
  stroke: string;
  glow: string;
}

/** Colours for connections back to earlier stages, used in turn so that neighbouring lines differ. */
const RETURN_COLOURS: readonly [ReturnColours, ...ReturnColours[]] = [
  { bg: '#fef3c7', color: '#92400e', border: '#f59e0b', stroke: '#d97706', glow: 'rgba(217, 119, 6, 0.45)' },
  { bg: '#f3e8ff', color: '#6b21a8', border: '#a855f7', stroke: '#9333ea', glow: 'rgba(147, 51, 234, 0.45)' },
  { bg: '#ccfbf1', color: '#0f766e', border: '#14b8a6', stroke: '#0d9488', glow: 'rgba(13, 148, 136, 0.45)' },
  { bg: '#ffe4e6', color: '#be123c', border: '#f43f5e', stroke: '#e11d48', glow: 'rgba(225, 29, 72, 0.45)' },
];

const getReturnConnectionColourIndex = (lane: number) => lane % RETURN_COLOURS.length;

export function getReturnConnectionColours(lane: number, isSelected = false): ReturnColours {
  const colours = RETURN_COLOURS[getReturnConnectionColourIndex(lane)] ?? RETURN_COLOURS[0];
  const { stroke } = colours;
  return isSelected ? { ...colours, bg: stroke, color: '#ffffff', border: stroke } : colours;
}

const ERROR = '#dc2626';
const UPSTREAM = '#0284c7';
const DOWNSTREAM = '#059669';
const CONDITIONAL = '#4f46e5';
const PLAIN = '#64748b';

export interface Arrowhead {
  id: string;
  size: number;
  /** Point of the arrowhead that is placed on the end of the line. */
  tip: { x: number; y: number };
  points: string;
  fill: string;
}

/** Lines refer to these arrowheads by `id`. */
export function buildArrowheads({ secondary, text }: Palette): Arrowhead[] {
  const small = { size: 8, tip: { x: 6, y: 4 }, points: '0,1 7,4 0,7' };
  const large = { size: 9, tip: { x: 7, y: 4.5 }, points: '0,1 8,4.5 0,8' };
  return [
    { id: 'arrow-default', ...small, fill: PLAIN },
    { id: 'arrow-conditional', ...small, fill: CONDITIONAL },
    { id: 'arrow-inactive', ...small, fill: text.disabled },
    { id: 'arrow-selected', ...large, fill: secondary.main },
    { id: 'arrow-upstream', ...large, fill: UPSTREAM },
    { id: 'arrow-downstream', ...large, fill: DOWNSTREAM },
    { id: 'arrow-alert', ...large, fill: ERROR },
    ...RETURN_COLOURS.map(({ stroke }, lane) => ({
      id: getReturnConnectionArrowId(lane),
      ...large,
      fill: stroke,
    })),
  ];
}

const getReturnConnectionArrowId = (lane: number) =>
  `arrow-return-r${getReturnConnectionColourIndex(lane) + 1}`;

/** How a connection relates to what the user has selected. */
export interface ConnectionHighlight {
  /** Selected, or under the pointer. */
  isSelected: boolean;
  /** Leads to the selected stage (upstream), or away from it (downstream). */
  isUpstream: boolean;
  isDownstream: boolean;
}

export interface LineStyle {
  stroke: string;
  width: number;
  dash?: string;
}

export const isConnectionInactive = ({ ativa, automacao_ativa }: FlowConnection) =>
  !ativa || !automacao_ativa;

type ArrowStyle = [stroke: string, width: number, arrowhead: string];

export function getConnectionLineStyle(
  connection: FlowConnection,
  highlight: ConnectionHighlight,
  lane: number | undefined,
  palette: Palette,
): LineStyle & { arrowhead: string } {
  const [stroke, width, arrowhead] = getArrowStyle(connection, highlight, lane, palette);
  return { stroke, width, arrowhead, dash: getDashPattern(connection) };
}

function getArrowStyle(
  connection: FlowConnection,
  { isSelected, isUpstream, isDownstream }: ConnectionHighlight,
  lane: number | undefined,
  { secondary, text }: Palette,
): ArrowStyle {
  const isOnPath = isUpstream || isDownstream;
  if (lane !== undefined && (isSelected || !isOnPath)) {
    return [
      getReturnConnectionColours(lane).stroke,
      isSelected ? 3.5 : 2.5,
      getReturnConnectionArrowId(lane),
    ];
  }
  if (isSelected) {
    const isLoop = connection.is_ciclo && !connection.retornar_tarefa_anterior;
    return isLoop ? [ERROR, 3.5, 'arrow-alert'] : [secondary.main, 3.5, 'arrow-selected'];
  }
  if (isUpstream) return [UPSTREAM, 3, 'arrow-upstream'];
  if (isDownstream) return [DOWNSTREAM, 3, 'arrow-downstream'];
  if (connection.is_ciclo) return [ERROR, 2.5, 'arrow-alert'];
  if (isConnectionInactive(connection)) return [text.disabled, 1.5, 'arrow-inactive'];
  return connection.condicao ? [CONDITIONAL, 2, 'arrow-conditional'] : [PLAIN, 1.75, 'arrow-default'];
}

function getDashPattern(connection: FlowConnection): string | undefined {
  if (connection.retornar_tarefa_anterior) return '7,4';
  if (connection.is_ciclo) return '3,3';
  return isConnectionInactive(connection) ? '4,4' : undefined;
}

/** Style of a connection's line up to the point where it joins others that lead to the same stage. */
export function getBranchLineStyle(
  connection: FlowConnection,
  highlight: ConnectionHighlight,
  palette: Palette,
): LineStyle {
  const dash = isConnectionInactive(connection) ? '4,4' : undefined;
  if (highlight.isSelected) return { stroke: palette.secondary.main, width: 3.5, dash };
  if (highlight.isUpstream) return { stroke: UPSTREAM, width: 3, dash };
  if (highlight.isDownstream) return { stroke: DOWNSTREAM, width: 3, dash };
  if (dash) return { stroke: palette.text.disabled, width: 1.5, dash };
  return { stroke: connection.condicao ? CONDITIONAL : UPSTREAM, width: 2 };
}

/** Style of the common line of joined connections, highlighted if one of its `branches` is. */
export function getSharedLineStyle(branches: ConnectionHighlight[]): LineStyle {
  if (branches.some(({ isUpstream }) => isUpstream)) return { stroke: UPSTREAM, width: 3.5 };
  if (branches.some(({ isDownstream }) => isDownstream)) return { stroke: DOWNSTREAM, width: 3.5 };
  return { stroke: UPSTREAM, width: 2.5 };
}
