/*
 * Draws the return chips of a stage card from the geometry's record of returns leaving and
 * reaching that stage. With no returns it renders nothing. A single return becomes a toggle that
 * selects or clears that connection, while several are merged into one chip whose tooltip lists
 * them, outgoing ones first. The selection is owned by the view: this code compares ids with it
 * and asks for changes through `act`.
 */
import { Tooltip } from '@mui/material';
import type { MouseEvent } from 'react';
import type { FlowConnection } from '../../../../../form/records/processRecords';
import { returnColours } from '../../../drawing/connectionColours';
import { returnTag } from '../../../drawing/flowLabels';
import type { FlowGeometry } from '../../../drawing/geometry';
import { stageText } from '../../view/flowIssues';
import type { Selected } from '../../view/selection';
import type { FlowActions } from '../../view/useFlowView';
import { LinesTooltip } from './LinesTooltip';

interface StageReturnsProps {
  id: string;
  geometry: FlowGeometry;
  selected: Selected | null;
  act: FlowActions;
}

/** The ways back from a stage and to it, whose lines are hard to follow around the other cards. */
export function StageReturns({ id, geometry, selected, act }: StageReturnsProps) {
  // A stage without returns has no entry in the map, and the defaults turn that into two empty
  // lists.
  const { outgoing = [], incoming = [] } = geometry.returnsOf.get(id) ?? {};
  const all = [...outgoing, ...incoming];
  const [only, ...others] = all;
  if (!only) return null;
  // The tag comes from the connection's lane, with lane 0 standing in when none is recorded.
  const tagOf = (connection: FlowConnection) => returnTag(geometry.laneOf.get(connection.id) ?? 0);
  // Direction is decided by membership of `outgoing`, so a connection found in both lists reads as
  // "Retorna para".
  const describe = (connection: FlowConnection) =>
    outgoing.includes(connection)
      ? `Retorna para: ${stageText(connection, 'destino')}`
      : `Recebe de: ${stageText(connection, 'origem')}`;
  const isSelected = (connection: FlowConnection) =>
    selected?.kind === 'connection' && selected.item.id === connection.id;

  if (others.length > 0) {
    const lines = all.map((connection) => `• [${tagOf(connection)}] ${describe(connection)}`);
    const help = 'Clique para inspecionar todos os retornos no painel lateral';
    // The merged chip stands for several lanes, so it uses the colours of lane 0 throughout and
    // shows a selection among its returns by the ring.
    const { bg, color, border, glow } = returnColours(0);
    const ring = all.some(isSelected) ? `0 0 0 2px ${glow}` : undefined;
    return (
      <div className="chips details">
        <LinesTooltip lines={[...lines, help]}>
          {/* its click is one on the card, which lists them all */}
          <button
            type="button"
            className="chip"
            style={{ backgroundColor: bg, color, borderColor: border, boxShadow: ring }}
          >
            ↺ {all.length} retornos ({all.map(tagOf).join(', ')})
          </button>
        </LinesTooltip>
      </div>
    );
  }

  const { bg, color, border } = returnColours(geometry.laneOf.get(only.id) ?? 0, isSelected(only));
  function toggle(event: MouseEvent, connection: FlowConnection) {
    // Without this the click would also reach the card, whose own handler would act on it as well.
    event.stopPropagation();
    if (isSelected(connection)) act.clear();
    else act.select({ kind: 'connection', id: connection.id });
  }
  return (
    <div className="chips details">
      <Tooltip describeChild title={`${describe(only)}. Clique para destacar conexão.`}>
        <button
          type="button"
          className="chip"
          onClick={(event) => toggle(event, only)}
          style={{ backgroundColor: bg, color, borderColor: border }}
        >
          {outgoing.length > 0 ? `↩ [${tagOf(only)}] Retorno` : `↪ [${tagOf(only)}] Recebe`}
        </button>
      </Tooltip>
    </div>
  );
}
