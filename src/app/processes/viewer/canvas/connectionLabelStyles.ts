/*
 * Sorts a connection into one of five kinds and derives the titles, symbol and colours of its
 * label from that. Connections that return to an earlier stage are the exception: their label
 * colours depend on lane and selection, and their short text is the lane's number if they have
 * one.
 */
import type { FlowConnection } from '../../../../form/records/processRecords';
import type { PortalWords } from '../../../core/vocabulary/portalWords';
import {
  getReturnConnectionColours,
  isConnectionInactive,
  type ReturnColours,
} from '../../drawing/connectionColours';
import { formatReturnConnectionNumber, getConnectionLabel } from '../../drawing/flowLabels';
import { isUnauthorizedLoop } from '../view/flowIssues';

type ConnectionKind = 'return' | 'loop' | 'inactive' | 'conditional' | 'plain';

/**
 * The first match wins, so the order is a ranking: a return that is also inactive counts as a
 * return, and an inactive connection with a condition counts as inactive.
 */
function getConnectionKind(connection: FlowConnection): ConnectionKind {
  if (connection.retornar_tarefa_anterior) return 'return';
  if (isUnauthorizedLoop(connection)) return 'loop';
  if (isConnectionInactive(connection)) return 'inactive';
  return connection.condicao ? 'conditional' : 'plain';
}

interface KindStyle {
  title: string;
  /** Title if the next stage also waits for other connections. */
  branchTitle: string;
  /** Symbol for the label when zoomed out; empty if the line's colour is enough. */
  sign: string;
  bg: string;
  color: string;
  border: string;
  layer: number;
}

const BRANCH = 'Ramo Convergente';
const KINDS: Record<ConnectionKind, KindStyle> = {
  return: {
    ...{ title: 'RETORNO OPERACIONAL', branchTitle: BRANCH, sign: '↺', layer: 18 },
    ...{ bg: '#fef3c7', color: '#92400e', border: '#f59e0b' },
  },
  loop: {
    ...{ title: 'Ciclo Não Autorizado', branchTitle: BRANCH, sign: '\u26a0\ufe0f', layer: 20 },
    ...{ bg: '#fef2f2', color: '#b91c1c', border: '#dc2626' },
  },
  inactive: {
    ...{ title: 'Automação (Inativa)', branchTitle: `${BRANCH} (Inativo)`, sign: '', layer: 15 },
    ...{ bg: '#f1f5f9', color: '#475569', border: '#cbd5e1' },
  },
  conditional: {
    ...{ title: 'Conexão Condicional', branchTitle: 'Ramo Condicional', sign: '⚡', layer: 15 },
    ...{ bg: '#eef2ff', color: '#4338ca', border: '#818cf8' },
  },
  plain: {
    ...{ title: 'Automação', branchTitle: BRANCH, sign: '', layer: 15 },
    ...{ bg: '#f8fafc', color: '#334155', border: '#cbd5e1' },
  },
};

/**
 * Returns the shared entry of the table, not a copy, so callers must not change it.
 */
export const getConnectionKindStyle = (connection: FlowConnection) => KINDS[getConnectionKind(connection)];

export function getConnectionLabelColours(
  connection: FlowConnection,
  lane: number | undefined,
  isSelected: boolean,
): Pick<ReturnColours, 'bg' | 'color' | 'border'> {
  // A return without a lane gets the colours of lane 0. `isSelected` has no effect on the other
  // kinds.
  return connection.retornar_tarefa_anterior
    ? getReturnConnectionColours(lane ?? 0, isSelected)
    : getConnectionKindStyle(connection);
}

/** When zoomed out, there is only room for a symbol. */
export function getZoomedOutConnectionLabel(
  connection: FlowConnection,
  words: PortalWords,
  lane: number | undefined,
  isSmall: boolean,
): string {
  if (!isSmall) return getConnectionLabel(connection, words, lane);
  // Compared with `undefined` because 0 is a valid lane, which a plain truth test would drop.
  if (connection.retornar_tarefa_anterior && lane !== undefined)
    return `[${formatReturnConnectionNumber(lane)}]`;
  // `||` rather than `??`, as an empty `sign` must lead to the full label. A return without a lane
  // ends up here and shows `↺`.
  return getConnectionKindStyle(connection).sign || getConnectionLabel(connection, words, lane);
}
