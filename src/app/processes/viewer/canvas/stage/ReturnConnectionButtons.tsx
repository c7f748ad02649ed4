/*
 * Renders nothing, one button or one summary button, depending on how many return connections
 * start or end at the stage. A single button selects its connection or clears the selection, while
 * the summary leaves the click to the card around it. Tags and lanes are read from `geometry`, so
 * a button carries the same number as the lane of its line.
 */
import { Tooltip } from '@mui/material';
import type { MouseEvent } from 'react';
import type { FlowConnection } from '../../../../../form/records/processRecords';
import { getReturnConnectionColours } from '../../../drawing/connectionColours';
import { formatReturnConnectionNumber } from '../../../drawing/flowLabels';
import type { FlowGeometry } from '../../../drawing/geometry';
import type { Selected } from '../../view/selection';
import { formatStageName } from '../../view/stageTexts';
import type { FlowActions } from '../../view/useFlowDiagram';
import { MultilineTooltip } from './MultilineTooltip';

interface ReturnConnectionButtonsProps {
  id: string;
  geometry: FlowGeometry;
  selected: Selected | null;
  act: FlowActions;
}

/** Buttons for connections back to earlier stages, as their lines are hard to follow. */
export function ReturnConnectionButtons({ id, geometry, selected, act }: ReturnConnectionButtonsProps) {
  const { outgoing = [], incoming = [] } = geometry.returnsOf.get(id) ?? {};
  const all = [...outgoing, ...incoming];
  // `only` is undefined just when the stage has no returns, and `others` is empty when there is
  // exactly one.
  const [only, ...others] = all;
  if (!only) return null;
  const tagOf = (connection: FlowConnection) =>
    formatReturnConnectionNumber(geometry.returnLaneOf.get(connection.id) ?? 0);
  const isSelected = (connection: FlowConnection) =>
    selected?.kind === 'connection' && selected.item.id === connection.id;

  if (others.length > 0) {
    const tags = all.map(tagOf).join(', ');
    const lines = all.map((connection) => {
      // The direction is found by object identity in `outgoing`. With one return leaving and one
      // arriving, the tooltip has a heading for 2 returns, one line for each direction and the
      // hint.
      const text = outgoing.includes(connection)
        ? `Retorna para: ${formatStageName(connection, 'destino')}`
        : `Recebe de: ${formatStageName(connection, 'origem')}`;
      return `• [${tagOf(connection)}] ${text}`;
    });
    const help = 'Clique para inspecionar todos os retornos no painel lateral';
    // The summary stands for several lanes, so it takes the colours of lane 0 whatever its members
    // are. A ring shows that one of them is selected.
    const { bg, color, border, glow } = getReturnConnectionColours(0);
    const ring = all.some(isSelected) ? `0 0 0 2px ${glow}` : undefined;
    return (
      <div className="chips details">
        <MultilineTooltip lines={[`${all.length} Retornos Vinculados (${tags}):`, ...lines, help]}>
          {/* no click handler: the click selects the card, whose details list all returns */}
          <button
            type="button"
            className="chip"
            style={{ backgroundColor: bg, color, borderColor: border, boxShadow: ring }}
          >
            ↺ {all.length} retornos ({tags})
          </button>
        </MultilineTooltip>
      </div>
    );
  }

  const tag = `[${tagOf(only)}]`;
  // Exactly one connection is left here, so a non-empty `outgoing` means that it is `only`.
  const [label, help] =
    outgoing.length > 0
      ? [`↩ ${tag} Retorno`, `Retorno operacional ${tag} para ${formatStageName(only, 'destino')}`]
      : [`↪ ${tag} Recebe`, `Recebe retorno operacional ${tag} de ${formatStageName(only, 'origem')}`];
  const { bg, color, border } = getReturnConnectionColours(
    geometry.returnLaneOf.get(only.id) ?? 0,
    isSelected(only),
  );
  function toggle(event: MouseEvent, connection: FlowConnection) {
    // Without this, the click would bubble to the card, whose own handler would then select the
    // stage or clear the selection.
    event.stopPropagation();
    if (isSelected(connection)) act.clear();
    else act.select({ kind: 'connection', id: connection.id });
  }
  return (
    <div className="chips details">
      <Tooltip describeChild title={`${help}. Clique para destacar conexão.`}>
        <button
          type="button"
          className="chip"
          onClick={(event) => toggle(event, only)}
          style={{ backgroundColor: bg, color, borderColor: border }}
        >
          {label}
        </button>
      </Tooltip>
    </div>
  );
}
