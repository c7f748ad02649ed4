/** Border of a stage's card, which shows problems and how the stage relates to the selection. */
import type { Palette } from '@mui/material';
import type { FlowStage } from '../../../../../form/records/processRecords';
import { getReturnConnectionColours } from '../../../drawing/connectionColours';
import type { StageMark } from '../../view/flowIssues';
import type { FlowView } from '../../view/useFlowDiagram';

/** `touched`: at one end of the selected connection. `aside`: unrelated to the selection. */
export type StageRelation = 'selected' | 'upstream' | 'downstream' | 'touched' | 'aside';

export function getStageRelationToSelection(
  { selected, focus }: FlowView,
  id: string,
): StageRelation | undefined {
  if (selected?.kind === 'connection') {
    const { origem_id, destino_id } = selected.item;
    return id === origem_id || id === destino_id ? 'touched' : 'aside';
  }
  if (selected?.kind !== 'stage' || !focus) return undefined;
  if (id === selected.item.id) return 'selected';
  if (focus.upstream.has(id)) return 'upstream';
  return focus.downstream.has(id) ? 'downstream' : 'aside';
}

interface StageBorder {
  colour: string;
  glow?: string;
}

const buildRingShadow = (width: number, colour: string) => `0 0 0 ${width}px ${colour}`;

export function getStageBorder(
  { is_raiz }: FlowStage,
  mark: StageMark | undefined,
  relation: StageRelation | undefined,
  /** Lane of the selected connection, which sets the colour, if it is a return to or from this stage. */
  lane: number | undefined,
  { primary, secondary, info, success, divider }: Palette,
): StageBorder {
  const isSelected = relation === 'selected';
  if (mark === 'error') {
    const glow = isSelected
      ? buildRingShadow(4, 'rgb(220 38 38 / 0.45)')
      : buildRingShadow(2.5, 'rgb(220 38 38 / 0.35)');
    return { colour: '#dc2626', glow };
  }
  if (isSelected) return { colour: primary.main, glow: buildRingShadow(3, 'rgb(13 84 79 / 0.3)') };
  if (relation === 'touched') {
    if (lane === undefined)
      return { colour: secondary.main, glow: buildRingShadow(3, 'rgb(156 39 176 / 0.35)') };
    const { stroke, glow } = getReturnConnectionColours(lane);
    return { colour: stroke, glow: buildRingShadow(3, glow) };
  }
  if (relation === 'upstream') return { colour: info.main };
  if (relation === 'downstream') return { colour: success.main };
  if (mark === 'warning') return { colour: '#d97706', glow: buildRingShadow(2, 'rgb(217 119 6 / 0.22)') };
  return { colour: is_raiz ? primary.light : divider };
}
